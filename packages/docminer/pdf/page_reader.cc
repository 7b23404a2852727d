/*
 * Collects the letters that a page shows, in the order of drawing, by acting as the processor to
 * which the PDF library hands each command. Commands change the topmost state and the place of the
 * next letter; strings are split into signs, and each visible one ends in `add`, which filters and
 * stores it. The page's own content is read first, then its notes, then its form fields. A form
 * runs through the same commands, and afterwards the outer state and place are put back.
 */
#include "docminer/pdf/page_reader.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <unordered_set>

#include "base/try.h"
#include "docminer/pdf/drawn_font.h"
#include "docminer/pdf/field_text.h"
#include "docminer/pdf/letter_text.h"

namespace docminer {
namespace {

/// What "q" and "Q" save and restore.
struct State {
  // Takes the coordinates of the commands to those of the page.
  fz_matrix page;
  // Kept alive by `fonts_`, not by the state. Null until a font is set, which must be checked
  // before a string is shown.
  pdf_font_desc* font = nullptr;
  float size = 0;
  float width = 1;
  float letter_spacing = 0;
  float word_spacing = 0;
  float line_height = 0;
  float rise = 0;
};

/// What a form can't change for whoever draws it.
struct Place {
  // Counts the form's own state, too, so a surplus "Q" can't reach those of its drawer.
  std::size_t states = 1;  // that "Q" leaves alone
  // The forms being drawn, linked through the frames of `draw_form`.
  pdf_cycle_list* forms = nullptr;
  fz_matrix line = fz_identity;    // where a line begins
  fz_matrix letter = fz_identity;  // where the next letter stands
};

/// How a string runs over the page.
struct Course {
  int direction;
  // Of length 1; a letter's place is measured by projecting onto it.
  fz_point along;
  float scale;  // along it
  float size;
};

/// `/ActualText`: what a reader shall have in place of the letters that it covers.
struct Replacement {
  std::u16string text;
  // An index into `letters`, unset until the first covered letter is stored.
  std::optional<std::size_t> letter;  // which has the text
  int marks_within = 0;
};

float dot(fz_point a, fz_point b) { return a.x * b.x + a.y * b.y; }

/// Makes the letter reach as far as another that it stands for, too.
void extend(Letter& letter, const Letter& other) {
  // What has no width, runs another way or stands more than one size off the baseline changes
  // nothing. So a replacement that goes on in the next line, 12 points down at size 10, covers
  // only its part of the first.
  const bool is_mark = other.left == other.right;
  if (is_mark || other.direction != letter.direction) return;
  if (std::abs(other.baseline - letter.baseline) > letter.size) return;
  letter.left = std::min(letter.left, other.left);
  letter.right = std::max(letter.right, other.right);
}

/// Carries out the commands that place text on a page; the library calls it for each. An error of
/// the library jumps over its functions, so they hold nothing that needs a destructor then.
class PageReader : public pdf_processor {
 public:
  PageReader(fz_context* context, pdf_document* document);
  PageReader(const PageReader&) = delete;
  // The reader lives outside `attempt`, so this runs after an error of the library as well.
  ~PageReader() {
    for (pdf_font_desc* font : fonts_) pdf_drop_font(context_, font);
  }

  void read(pdf_page* page);

  std::vector<Letter> letters;

 private:
  static PageReader& of(pdf_processor* self) { return *static_cast<PageReader*>(self); }
  State& now() { return states_.back(); }
  bool is_vertical() { return now().font->wmode == 1; }

  void carry_out(pdf_obj* commands, pdf_obj* resources);
  void draw_form(pdf_obj* form, pdf_obj* resources);
  void draw_note(pdf_annot* note);
  void read_field(pdf_annot* field);

  void save();
  void restore();
  void set_font(pdf_font_desc* font, float size);
  void begin_line(const fz_matrix& place) { place_.line = place_.letter = place; }
  void move_line(float x, float y) { begin_line(fz_pre_translate(place_.line, x, y)); }
  void advance(float distance);

  Course course();
  void show(pdf_obj* parts);
  void show(char* text, std::size_t length);
  void show(int sign, const Course& course);
  void add(Letter letter);

  void begin_marked(pdf_obj* properties);
  void end_marked();

  fz_context* context_;
  pdf_document* document_;
  // Never empty, as `now` relies on: neither "Q" nor the end of a form removes the first.
  std::vector<State> states_{1};
  Place place_;
  std::unordered_set<pdf_font_desc*> fonts_;
  std::optional<Replacement> replacement_;
  std::size_t memory_ = 0;
};

// `pdf_processor()` sets the callbacks to null, and the library passes over commands whose
// callback stays so.
PageReader::PageReader(fz_context* context, pdf_document* document)
    : pdf_processor(), context_(context), document_(document) {
  using Self = pdf_processor;
  refs = 1;
  // Optional content is judged as for a screen; the library keeps count in `hidden` of what isn't
  // to be seen.
  usage = "View";

  op_q = [](fz_context*, Self* self) { of(self).save(); };
  op_Q = [](fz_context*, Self* self) { of(self).restore(); };
  op_cm = [](fz_context*, Self* self, float a, float b, float c, float d, float e, float f) {
    fz_matrix& page = of(self).now().page;
    // The new matrix applies first, then the one in force. The other way round, a shift would
    // ignore the scale already set.
    page = fz_concat({a, b, c, d, e, f}, page);
  };
  op_Do_form = [](fz_context*, Self* self, const char*, pdf_obj* form, pdf_obj* resources) {
    of(self).draw_form(form, resources);
  };

  op_Tf = [](fz_context*, Self* self, const char*, pdf_font_desc* font, float size) {
    of(self).set_font(font, size);
  };
  op_Tz = [](fz_context*, Self* self, float percent) { of(self).now().width = percent / 100; };
  op_Tc = [](fz_context*, Self* self, float space) { of(self).now().letter_spacing = space; };
  op_Tw = [](fz_context*, Self* self, float space) { of(self).now().word_spacing = space; };
  op_TL = [](fz_context*, Self* self, float height) { of(self).now().line_height = height; };
  op_Ts = [](fz_context*, Self* self, float rise) { of(self).now().rise = rise; };

  op_BT = [](fz_context*, Self* self) { of(self).begin_line(fz_identity); };
  op_Tm = [](fz_context*, Self* self, float a, float b, float c, float d, float e, float f) {
    of(self).begin_line({a, b, c, d, e, f});
  };
  op_Td = [](fz_context*, Self* self, float x, float y) { of(self).move_line(x, y); };
  op_TD = [](fz_context*, Self* self, float x, float y) {
    // Lines go down while y grows up: "0 -12 TD" sets a height of 12, and "T*" then moves by -12
    // again.
    of(self).now().line_height = -y;
    of(self).move_line(x, y);
  };
  op_Tstar = [](fz_context*, Self* self) { of(self).move_line(0, -of(self).now().line_height); };

  op_TJ = [](fz_context*, Self* self, pdf_obj* parts) { of(self).show(parts); };
  op_Tj = [](fz_context*, Self* self, char* text, std::size_t length) {
    of(self).show(text, length);
  };
  op_squote = [](fz_context* context, Self* self, char* text, std::size_t length) {
    self->op_Tstar(context, self);
    self->op_Tj(context, self, text, length);
  };
  // Both spacings stay in force for the strings that follow.
  op_dquote = [](fz_context* context, Self* self, float word_spacing, float letter_spacing,
                 char* text, std::size_t length) {
    self->op_Tw(context, self, word_spacing);
    self->op_Tc(context, self, letter_spacing);
    self->op_squote(context, self, text, length);
  };

  op_BMC = [](fz_context*, Self* self, const char*) { of(self).begin_marked(nullptr); };
  op_BDC = [](fz_context*, Self* self, const char*, pdf_obj*, pdf_obj* properties) {
    of(self).begin_marked(properties);
  };
  op_EMC = [](fz_context*, Self* self) { of(self).end_marked(); };
}

void PageReader::read(pdf_page* page) {
  fz_rect box;
  fz_matrix whole;
  // PDF's y grows upwards and the library's downwards; `whole` turns it over, so a lower line has
  // the larger baseline.
  pdf_page_transform(context_, page, &box, &whole);
  now().page = whole;
  carry_out(pdf_page_contents(context_, page), pdf_page_resources(context_, page));

  // The content may end with states, a replacement or hidden parts still open, which mustn't
  // affect the notes.
  states_.assign(1, {.page = whole});
  replacement_.reset();
  hidden = 0;
  for (pdf_annot* note = pdf_first_annot(context_, page); note;
       note = pdf_next_annot(context_, note)) {
    draw_note(note);
  }
  // The library lists fields apart from the other notes, so none is read twice.
  for (pdf_annot* field = pdf_first_widget(context_, page); field;
       field = pdf_next_widget(context_, field)) {
    read_field(field);
  }
}

// The page and its forms both come through here, since a form may bring fonts in resources of its
// own.
void PageReader::carry_out(pdf_obj* commands, pdf_obj* resources) {
  load_drawn_fonts(context_, document_, resources);
  pdf_process_contents(context_, this, document_, resources, commands, nullptr);
}

void PageReader::draw_form(pdf_obj* form, pdf_obj* resources) {
  const Place outer = place_;
  // What is put back later is copied before `fz_try` and not changed within it, so it still holds
  // after a jump.
  pdf_cycle_list forms;
  // A form that is already being drawn further out is skipped, or it would draw itself without
  // end.
  if (pdf_cycle(context_, &forms, outer.forms, form)) return;
  const int outer_hidden = hidden;
  const bool is_replaced = replacement_.has_value();
  states_.push_back(now());
  place_.states = states_.size();
  place_.forms = &forms;
  fz_try(context_) {
    now().page = fz_concat(pdf_dict_get_matrix(context_, form, PDF_NAME(Matrix)), now().page);
    // A form without resources uses those of whoever draws it.
    pdf_obj* const its = pdf_dict_get(context_, form, PDF_NAME(Resources));
    carry_out(form, its ? its : resources);
  }
  fz_always(context_) {
    // Drops the form's state and any that it saved and didn't restore. It needs the form's own
    // `place_`, and so comes before that is put back.
    states_.resize(place_.states - 1);
    place_ = outer;
    hidden = outer_hidden;
    // A replacement begun in the form ends with it; one from outside goes on.
    if (!is_replaced) replacement_.reset();
  }
  fz_catch(context_) { fz_rethrow(context_); }
}

void PageReader::draw_note(pdf_annot* note) {
  pdf_annot_push_local_xref(context_, note);  // has the looks that the library made for it
  fz_try(context_) { pdf_process_annot(context_, this, note, nullptr); }
  // The push has to be undone after an error, too.
  fz_always(context_) { pdf_annot_pop_local_xref(context_, note); }
  fz_catch(context_) { fz_rethrow(context_); }
}

void PageReader::read_field(pdf_annot* field) {
  const fz_rect box = pdf_bound_widget(context_, field);
  const std::optional<std::u16string> text = field_text(context_, document_, field);
  // No text means that the field's looks are drawn instead; an empty one means that it adds
  // nothing.
  if (!text) return draw_note(field);
  // The whole text is one letter as wide as the field: a box from 10 to 90 and 10 high gives a
  // size of 10, with the baseline at its lower edge.
  if (!text->empty()) add({*text, 0, box.x0, box.x1, box.y1, box.y1 - box.y0});
}

void PageReader::save() {
  constexpr std::size_t kMostStates = 100'000;  // a small file can ask for any number
  if (states_.size() < kMostStates) states_.push_back(now());
}

void PageReader::restore() {
  if (states_.size() > place_.states) states_.pop_back();
}

void PageReader::set_font(pdf_font_desc* font, float size) {
  // Kept once, however often it is set, to match the one drop in the destructor.
  if (fonts_.insert(font).second) pdf_keep_font(context_, font);
  now().font = font;
  now().size = size;
}

// Moves along the text's own axes, so turned text goes on in its direction. The width from "Tz"
// counts only across: at 50 percent a distance of 6 becomes 3.
void PageReader::advance(float distance) {
  const bool down = is_vertical();
  place_.letter =
      fz_pre_translate(place_.letter, down ? 0 : distance * now().width, down ? distance : 0);
}

// Worked out once for a string, as going on from letter to letter shifts the matrix but doesn't
// turn or scale it.
Course PageReader::course() {
  constexpr double kDegree = std::numbers::pi / 180;
  const State& state = now();
  const fz_matrix matrix = fz_concat(place_.letter, state.page);
  const float width = std::hypot(matrix.a, matrix.b), height = std::hypot(matrix.c, matrix.d);
  // A negative size turns the letters round, and so their direction.
  const float sign = state.size < 0 ? -1 : 1;
  // Vertical text runs against its y axis, the others along x. With "0 1 -1 0" on an upright page
  // a is 0 and b is -1 once y is turned over, which gives -90 degrees.
  const double angle = is_vertical() ? std::atan2(-matrix.d * sign, -matrix.c * sign)
                                     : std::atan2(matrix.b * sign, matrix.a * sign);
  // Whole degrees hide rounding in the matrices, as letters of a line must have equal directions.
  // For the same reason -180 becomes 180.
  const int direction = static_cast<int>(std::lround(angle / kDegree));
  return {.direction = direction == -180 ? 180 : direction,
          .along = {static_cast<float>(std::cos(direction * kDegree)),
                    static_cast<float>(std::sin(direction * kDegree))},
          .scale = is_vertical() ? height : width * std::abs(state.width),
          .size = std::abs(state.size) * size_of(*state.font) * (is_vertical() ? width : height)};
}

void PageReader::show(pdf_obj* parts) {
  // Numbers need the font as well: `advance` asks it whether the text is vertical.
  if (!now().font) return;
  for (int i = 0; i < pdf_array_len(context_, parts); ++i) {
    pdf_obj* const part = pdf_array_get(context_, parts, i);
    if (pdf_is_string(context_, part)) {
      show(pdf_to_str_buf(context_, part), pdf_to_str_len(context_, part));
    } else {
      // Numbers are thousandths of the size and pull back: 250 at size 12 moves by -3.
      advance(-pdf_to_real(context_, part) / 1000 * now().size);
    }
  }
}

void PageReader::show(char* text, std::size_t length) {
  const State& state = now();
  if (!state.font) return;
  const Course course = this->course();
  auto* at = reinterpret_cast<unsigned char*>(text);
  for (unsigned char* const end = at + length; at < end;) {
    unsigned int code = 0;
    const int bytes = pdf_decode_cmap(state.font->encoding, at, end, &code);
    at += bytes;
    const int sign = pdf_lookup_cmap(state.font->encoding, code);
    // A code without a sign shows nothing and doesn't move the place.
    if (sign < 0) continue;
    show(sign, course);
    // PDF grants word spacing only to the one-byte code 32, not to a blank coded in two bytes.
    if (bytes == 1 && code == ' ') advance(state.word_spacing);
  }
}

void PageReader::show(int sign, const Course& course) {
  const State& state = now();
  // Vertical widths are usually negative, which moves the place down; the extent of the letter
  // takes the absolute value.
  const int width = is_vertical() ? pdf_lookup_vmtx(context_, state.font, sign).w
                                  : pdf_lookup_hmtx(context_, state.font, sign).w;
  const float length = static_cast<float>(width) / 1000 * state.size;
  // Hidden letters aren't stored, but still move the place, or what follows would stand wrong.
  if (hidden == 0) {
    const fz_point origin =
        fz_transform_point(fz_transform_point({0, state.rise}, place_.letter), state.page);
    // At 0 degrees `left` is x and the baseline y; at -90 they are -y and x, so turned lines can
    // be compared like upright ones.
    const float left = dot(origin, course.along);
    const float right = left + std::abs(length) * course.scale;
    add({letter_text(*state.font, sign), course.direction, left, right,
         dot(origin, {-course.along.y, course.along.x}), course.size});
  }
  advance(length + state.letter_spacing);
}

void PageReader::add(Letter letter) {
  constexpr std::size_t kMostMemory = 128 << 20;
  // The letters are later sorted by place and gaps divided by size, which NaN or 0 would upset.
  const bool has_place = std::isfinite(letter.left) && std::isfinite(letter.right) &&
                         std::isfinite(letter.baseline) && letter.size > 0;
  if (!has_place || memory_ > kMostMemory) return;
  if (replacement_) {
    // The first covered letter takes the whole text and the others only widen it: with "is" over
    // "w" and "as", the "w" becomes "is" and reaches to the end of "as".
    if (replacement_->letter) return extend(letters[*replacement_->letter], letter);
    // An empty replacement removes what it covers.
    if (replacement_->text.empty()) return;
    replacement_->letter = letters.size();
    letter.text = replacement_->text;
  }
  // These show nothing, whatever width the font gives them.
  if (letter.text == u"\u200b" || letter.text == u"\u200c") letter.right = letter.left;
  memory_ += sizeof letter + letter.text.size() * sizeof(char16_t);
  letters.push_back(std::move(letter));
}

void PageReader::begin_marked(pdf_obj* properties) {
  if (replacement_) {
    // Only the outer replacement counts; sections within it are numbered just to find its end.
    ++replacement_->marks_within;
  } else if (pdf_obj* const text = pdf_dict_get(context_, properties, PDF_NAME(ActualText))) {
    // The library's call stands alone: if it jumps, there is no string yet whose destructor would
    // be skipped.
    const char* const replacing = pdf_to_text_string(context_, text);
    replacement_.emplace().text = utf16(replacing);
  }
}

void PageReader::end_marked() {
  // Tested before it is lowered: with one section within, the first "EMC" takes 1 to 0 and the
  // second ends the replacement.
  if (replacement_ && replacement_->marks_within-- == 0) replacement_.reset();
}

}  // namespace

std::expected<std::vector<Letter>, std::string> read_letters(fz_context* context, pdf_page* page) {
  PageReader reader(context, page->doc);
  // An error anywhere on the page gives up the letters read so far.
  TRY(attempt(context, [&] { reader.read(page); }));
  return std::move(reader.letters);
}

}  // namespace docminer
