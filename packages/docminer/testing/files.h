// Files for tests: some as people have them, some as nobody should make them.
#pragma once

#include <archive.h>
#include <archive_entry.h>

#include <filesystem>
#include <string>
#include <vector>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "tests/machine.h"

namespace docminer {

/// Writes an archive with these members.
inline void write_zip(const std::filesystem::path& path, const nlohmann::json& members) {
  archive* const zip = archive_write_new();
  archive_write_set_format_zip(zip);
  archive_write_open_filename(zip, path.c_str());
  for (const auto& [name, content] : members.items()) {
    const auto& text = content.get_ref<const std::string&>();
    archive_entry* const entry = archive_entry_new();
    archive_entry_set_pathname_utf8(entry, name.c_str());
    archive_entry_set_filetype(entry, AE_IFREG);
    archive_write_header(zip, entry);
    archive_write_data(zip, text.data(), text.size());
    archive_entry_free(entry);
  }
  archive_write_free(zip);
}

/// `content` holds the members of an archive, the text of a document in XML, or the whole file.
inline void write_file(const test::Machine& machine, const std::string& name,
                       const nlohmann::json& content) {
  const std::filesystem::path path = machine.folder() / name;
  if (content.is_object()) return write_zip(path, content);
  const std::string text = content;
  const std::string body = "<d>" + text + "</d>";
  const bool is_xml = text.starts_with('<');
  if (is_xml && path.extension() == ".odt") {
    write_zip(path, {{"content.xml", body}});
  } else if (is_xml && path.extension() == ".docx") {
    write_zip(path, {{"[Content_Types].xml",
                      "<Types><Override PartName='/d.xml' ContentType='application/"
                      "vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml'/>"
                      "</Types>"},
                     {"d.xml", body}});
  } else {
    machine.write(name, text);
  }
}

/// A document of the tests' own.
inline std::string sample(std::string_view name) {
  return (std::filesystem::path(DOCUMENTS_DIRECTORY) / name).native();
}

/// The objects of a PDF file from the second on; the first names it as the tree of pages.
inline std::string make_pdf(const std::vector<std::string>& objects,
                            std::string_view trailer = "") {
  std::string file = "%PDF-1.4\n1 0 obj\n<</Type/Catalog/Pages 2 0 R>>\nendobj\n";
  for (std::size_t i = 0; i < objects.size(); ++i) {
    file += fmt::format("{} 0 obj\n{}\nendobj\n", i + 2, objects[i]);
  }
  return file + fmt::format("trailer\n<</Root 1 0 R{}>>\n%%EOF\n", trailer);
}
inline std::string stream(std::string_view dictionary, std::string_view content) {
  return fmt::format("<<{}/Length {}>>stream\n{}\nendstream", dictionary, content.size(), content);
}
inline std::string page(std::string_view resources) {
  return fmt::format(
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Resources<<{}>>/Contents 4 0 R>>",
      resources);
}
inline const std::string kOnePage = "<</Type/Pages/Count 1/Kids[3 0 R]>>";

/// One page, which is a picture of text.
inline std::string scanned_pdf() {
  return make_pdf({kOnePage, page("/XObject<</I 5 0 R>>"), stream("", "595 0 0 842 0 0 cm /I Do"),
                   stream("/Type/XObject/Subtype/Image/Width 827/Height 1170/ColorSpace/DeviceRGB"
                          "/BitsPerComponent 8/Filter/DCTDecode",
                          test::content_of(sample("scan.jpg")))});
}

}  // namespace docminer
