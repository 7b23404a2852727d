// The readers of documents, one for each format. Each gets an open file, and answers no more text
// than an answer may hold and a few bytes, or says in words what is wrong with the file.
#pragma once

#include <string>

#include "docminer/documents/archive_member.h"

namespace docminer {

Readable<std::string> read_docx(const platform::Descriptor& file);
Readable<std::string> read_odt(const platform::Descriptor& file);
Readable<std::string> read_rtf(const platform::Descriptor& file);

}  // namespace docminer
