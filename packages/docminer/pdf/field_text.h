#pragma once

#include <optional>
#include <string>

#include "docminer/pdf/library.h"

namespace docminer {

/// What a field of a form says, if its looks don't.
std::optional<std::u16string> field_text(fz_context* context, pdf_document* document,
                                         pdf_annot* field);

}  // namespace docminer
