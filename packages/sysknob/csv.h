// Lines of comma-separated fields.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace sysknob {

/// Takes the next line that isn't blank off a text, without the white space around it.
std::optional<std::string_view> next_csv_line(std::string_view& text);

/// Fields may stand in double quotes, with two for each quote inside; what follows the closing
/// quote is lost.
std::vector<std::string> split_csv_fields(std::string_view line);

}  // namespace sysknob
