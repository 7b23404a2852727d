/*
 * Opens a PDF with MuPDF and gives for a page either its text and images or a grey picture of it.
 * PdfFile::open creates the library's context, loads the document and settles a plausible number
 * of pages; read and render then work on that shared context and load their page anew on each
 * call. Library calls that can fail run inside attempt, which turns a failure into a value, while
 * Held objects declared outside it release what was acquired until then.
 */
#include "docminer/pdf/pdf_file.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "docminer/pdf/library.h"
#include "docminer/pdf/page_reader.h"
#include "docminer/pdf/page_text.h"
#include "platform/files.h"

namespace docminer {
namespace {

/// The library's index of pages leaves the places of those that a file lacks unwritten. Cleared,
/// they hold no page; else they can hold any.
constexpr fz_alloc_context kClearedMemory = {
    nullptr,
    [](void*, std::size_t size) { return std::calloc(1, size); },
    [](void*, void* block, std::size_t size) { return std::realloc(block, size); },
    [](void*, void* block) { std::free(block); },
};

void drop_page(fz_context* context, pdf_page* page) {
  fz_drop_page(context, reinterpret_cast<fz_page*>(page));
}

double area_of(const fz_rect& box) {
  return (static_cast<double>(box.x1) - box.x0) * (static_cast<double>(box.y1) - box.y0);
}

/// The images that the page may draw.
void add_images(fz_context* context, pdf_obj* page, PageImages& images) {
  pdf_obj* const resources = pdf_dict_get_inheritable(context, page, PDF_NAME(Resources));
  pdf_obj* const objects = pdf_dict_get(context, resources, PDF_NAME(XObject));
  if (pdf_is_indirect(context, objects)) return;
  for (int i = 0; i < pdf_dict_len(context, objects); ++i) {
    pdf_obj* const object = pdf_dict_get_val(context, objects, i);
    // In a PDF a stream can only be an indirect object, so a direct entry can't be an image.
    if (!pdf_is_indirect(context, object) || !pdf_is_stream(context, object)) continue;
    // MuPDF keeps its predefined names as fixed pointers, so comparing the pointers compares the
    // names.
    if (pdf_dict_get(context, object, PDF_NAME(Subtype)) != PDF_NAME(Image)) continue;
    images.add_image(pdf_dict_get_int(context, object, PDF_NAME(Width)),
                     pdf_dict_get_int(context, object, PDF_NAME(Height)));
  }
}

void add_commands(fz_context* context, pdf_obj* part, PageImages& images) {
  Held<fz_buffer, fz_drop_buffer> commands(context);
  // What can't be decoded can't be counted; the other parts can.
  if (!attempt(context, [&] { commands.item = pdf_load_stream(context, part); })) return;
  images.add_commands({reinterpret_cast<const char*>(commands.item->data), commands.item->len});
}

std::optional<PageImages> images_of(fz_context* context, pdf_obj* page) {
  constexpr fz_rect kLetter = {0, 0, 612, 792};
  PageImages images(0);
  const auto done = attempt(context, [&] {
    const fz_rect box =
        pdf_to_rect(context, pdf_dict_get_inheritable(context, page, PDF_NAME(MediaBox)));
    // An empty box is replaced by US Letter, 612 by 792 points, which gives an area of 484,704.
    images = PageImages(area_of(fz_is_empty_rect(box) ? kLetter : box));
    add_images(context, page, images);
    pdf_obj* const contents = pdf_dict_get(context, page, PDF_NAME(Contents));
    if (!pdf_is_array(context, contents)) return add_commands(context, contents, images);
    for (int i = 0; i < pdf_array_len(context, contents); ++i) {
      add_commands(context, pdf_array_get(context, contents, i), images);
    }
  });
  if (!done) return std::nullopt;
  return images;
}

}  // namespace

// Owns the context and the document. The document goes first, since dropping it needs the context.
// Both are raw pointers, so a copy would drop them twice.
struct PdfFile::Library {
  Library() : context(fz_new_context(&kClearedMemory, nullptr, FZ_STORE_DEFAULT)) {}
  Library(const Library&) = delete;
  ~Library() {
    pdf_drop_document(context, document);
    fz_drop_context(context);
  }

  fz_context* context;
  pdf_document* document = nullptr;
  std::uint32_t page_count = 0;
};

PdfFile::PdfFile(std::unique_ptr<Library> library) : library_(std::move(library)) {}
PdfFile::PdfFile(PdfFile&&) noexcept = default;
PdfFile::~PdfFile() = default;

std::uint32_t PdfFile::page_count() const { return library_->page_count; }

std::expected<PdfFile, std::string> PdfFile::open(const platform::Descriptor& file) {
  constexpr const char* kLocked =
      "PDF is encrypted and could not be decrypted (unsupported encryption or password required)";
  auto library = std::make_unique<Library>();
  fz_context* const context = library->context;
  // It complains about every damaged object.
  fz_set_warning_callback(
      context, [](void*, const char*) {}, nullptr);
  fz_set_error_callback(
      context, [](void*, const char*) {}, nullptr);

  const std::filesystem::path path = platform::path_of(file);
  bool locked = false, lists_pages = false;
  int pages = 0, objects = 0;
  const auto opened = attempt(context, [&] {
    library->document = pdf_open_document(context, path.c_str());
    // Asked before the pages are counted: if counting fails in a locked file, the flag is already
    // set and the caller still learns that the file is locked.
    locked = pdf_needs_password(context, library->document);
    pages = pdf_count_pages(context, library->document);
    lists_pages = pdf_is_int(
        context,
        pdf_dict_getp(context, pdf_trailer(context, library->document), "Root/Pages/Count"));
    objects = pdf_xref_len(context, library->document);
  });
  if (locked || (!opened && opened.error().find("crypt") != std::string::npos)) {
    return std::unexpected(kLocked);
  }
  if (!opened) return std::unexpected(opened.error());
  // The end of a file, which is often lost on the way, leads to its pages.
  if (!lists_pages) return std::unexpected("the list of the pages is missing");
  // A file says what it likes of the number of its pages.
  library->page_count = static_cast<std::uint32_t>(std::clamp(pages, 0, objects));
  if (pages <= objects) {
    // Pages are found faster with an index; where the file is too damaged for one, without.
    (void)attempt(context, [&] { pdf_load_page_tree(context, library->document); });
  }
  return PdfFile(std::move(library));
}

// A page that can't be loaded, or whose letters can't be read, comes back without text and images.
// If only the images fail, the text is kept.
PdfPage PdfFile::read(std::uint32_t number) {
  fz_context* const context = library_->context;
  Held<pdf_page, drop_page> page(context);
  if (!attempt(context, [&] {
        page.item = pdf_load_page(context, library_->document, static_cast<int>(number));
      })) {
    return {};
  }
  auto letters = read_letters(context, page.item);
  if (!letters) return {};
  return {text_of(std::move(*letters)), images_of(context, page.item->obj)};
}

std::expected<Picture, std::string> PdfFile::render(std::uint32_t number) {
  constexpr int kWhite = 0xFF;
  constexpr float kPointsInUnit = 72.0F / 96;
  fz_context* const context = library_->context;
  // These are dropped in reverse order, also when a step fails: the device before the pixels that
  // it draws into, and the page last.
  Held<pdf_page, drop_page> page(context);
  Held<fz_pixmap, fz_drop_pixmap> pixels(context);
  Held<fz_device, fz_drop_device> device(context);
  TRY(attempt(context, [&] {
    page.item = pdf_load_page(context, library_->document, static_cast<int>(number));
    const fz_rect bounds = pdf_bound_page(context, page.item);
    const float width = bounds.x1 - bounds.x0, height = bounds.y1 - bounds.y0;
    // The width is settled first and the height follows from the same scale, so that letters keep
    // their shape. A page of 612 by 792 points is 816 by 1056 units; it gets 1700 columns, a scale
    // of about 2.78 and 2200 rows.
    const auto columns =
        static_cast<int>(render_width(width / kPointsInUnit, height / kPointsInUnit));
    const float scale = static_cast<float>(columns) / width;
    const int rows = std::max(static_cast<int>(std::lround(height * scale)), 1);
    pixels.item = fz_new_pixmap(context, fz_device_gray(context), columns, rows, nullptr, false);
    // The samples of a new pixmap aren't initialised, and a page draws its marks but not its
    // paper.
    fz_clear_pixmap_with_value(context, pixels.item, kWhite);
    // The page's corner is moved to the origin before scaling, as its bounds needn't start at 0.
    device.item = fz_new_draw_device(
        context, fz_pre_translate(fz_scale(scale, scale), -bounds.x0, -bounds.y0), pixels.item);
    pdf_run_page(context, page.item, device.item, fz_identity, nullptr);
    fz_close_device(context, device.item);
  }));
  return make_picture(
      {fz_pixmap_width(context, pixels.item), fz_pixmap_height(context, pixels.item)},
      fz_pixmap_samples(context, pixels.item));
}

std::int64_t render_width(double width, double height) {
  constexpr double kScale = 200.0F / 96;  // the nearest of the 32-bit numbers
  constexpr double kMostPixels = 25'000'000, kLongestSide = 10'000;
  width = std::abs(width) * kScale;
  height = std::abs(height) * kScale;
  // The smallest factor wins. 1000 by 9600 units become about 2083 by 20,000 pixels: their number
  // allows a factor of 0.77, the longer side 0.5, so the width is 1041. Rounding down keeps a
  // shrunk width within the limits. A side of 0 makes a quotient infinite, which min passes over,
  // and the result is still at least 1.
  const double factor = std::min(
      {1.0, std::sqrt(kMostPixels / (width * height)), kLongestSide / std::max(width, height)});
  return std::max<std::int64_t>(
      static_cast<std::int64_t>(factor < 1 ? std::floor(width * factor) : std::ceil(width)), 1);
}

}  // namespace docminer
