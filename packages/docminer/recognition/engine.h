#pragma once

#include <expected>
#include <string>

#include "docminer/recognition/picture.h"

namespace docminer {

/// The engine's name for the language of a locale: "chi_tra" for "zh_TW".
std::string engine_language(const char* locale);

/// Whether there is an engine, for the user's language or English. The first call loads it, for the
/// life of this process and the copies made of it.
bool ocr_available();

/// The text in a picture, as the engine puts its lines; the error says why there is none. Only for
/// a process of its own, and where an engine is available.
std::expected<std::string, std::string> recognise(Picture picture);

}  // namespace docminer
