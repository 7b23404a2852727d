#include "docminer/recognition/engine.h"

#include <omp.h>
#include <tesseract/baseapi.h>
#include <unicode/locid.h>

#include "docminer/recognition/straighten.h"
#include "log/event.h"

namespace docminer {
namespace {

constexpr std::string_view kTarget = "semantic_index::ocr::windows";
/// Of a picture's longer side, in pixels: larger ones take minutes and are read no better.
constexpr std::int64_t kLongestSide = 4000;
/// Below it letters are often too small to be read, and become larger first.
constexpr std::int64_t kSmallPicture = 1200;

using Engine = std::unique_ptr<tesseract::TessBaseAPI>;

Engine load() {
  for (const std::string& language :
       {engine_language(icu::Locale::getDefault().getName()), std::string("eng")}) {
    auto engine = std::make_unique<tesseract::TessBaseAPI>();
    engine->SetVariable("debug_file", "/dev/null");  // else it talks on standard error
    if (engine->Init(nullptr, language.c_str(), tesseract::OEM_LSTM_ONLY) == 0) return engine;
  }
  logging::info(kTarget,
                "no OCR language installed for the user's profile languages; images get no content "
                "until one is installed");
  return nullptr;
}

const Engine& shared_engine() {
  static const Engine engine = load();
  return engine;
}

Picture at_readable_size(Picture picture) {
  const PictureSize size = size_of(picture);
  if (const auto smaller = scaled_down(size, kLongestSide)) {
    logging::debug(kTarget, "scaling image down to the OCR engine's limit",
                   {{"width", size.width},
                    {"height", size.height},
                    {"scaled_width", smaller->width},
                    {"scaled_height", smaller->height},
                    {"max_dimension", kLongestSide}});
    return scaled(picture, *smaller);
  }
  if (size.longer() < kSmallPicture) return scaled(picture, {2 * size.width, 2 * size.height});
  return picture;
}

}  // namespace

std::string engine_language(const char* name) {
  icu::Locale locale(name);
  UErrorCode error = U_ZERO_ERROR;
  locale.addLikelySubtags(error);  // the script; where it isn't known, none is needed
  const std::string_view language = locale.getISO3Language(), script = locale.getScript();
  if (language == "zho") return script == "Hant" ? "chi_tra" : "chi_sim";
  if (language == "srp" && script == "Latn") return "srp_latn";
  if (language == "nob" || language == "nno") return "nor";
  return std::string(language);
}

bool ocr_available() { return shared_engine() != nullptr; }

std::expected<std::string, std::string> recognise(Picture picture) {
  // Several threads make a page little faster, and use four times the processor time.
  omp_set_max_active_levels(0);
  const Engine& engine = shared_engine();
  picture = at_readable_size(std::move(picture));
  // Finds columns, and pages that lie on a side.
  engine->SetPageSegMode(tesseract::PSM_AUTO_OSD);
  engine->SetImage(picture.get());
  // Lines that lie askew by more than two degrees it doesn't find.
  const Picture ink(engine->GetThresholdedImage());
  if (const Picture level = straightened(picture, ink)) engine->SetImage(level.get());
  const std::unique_ptr<char[]> text(engine->GetUTF8Text());
  if (!text) return std::unexpected("The text recognition failed.");
  return std::string(text.get());
}

}  // namespace docminer
