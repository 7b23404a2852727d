// What may go out of paths and addresses: the name of the file.
#pragma once

#include <string>
#include <string_view>

namespace tracetap {

std::string file_name(std::string_view path);

/// The name of a script, without what else its URL tells. In paths the same characters are part of
/// names. Nothing is left of a URL that leads to no file, such as that of a host or an e-mail.
std::string script_name(std::string_view url);

/// A function as the engine names it, with its script behind: "JS:*save /home/ann/app.js:1:20"
/// becomes "JS:*save app.js:1:20".
std::string function_name(std::string_view name);

}  // namespace tracetap
