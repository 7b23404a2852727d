// Records read from JSON that the host made: an object keyed by the names of the fields, or an
// array of the fields in their order.
//
//   template <>
//   struct JsonRecord<Point> {
//     static constexpr std::string_view description = "struct Point";
//     static constexpr auto fields = std::to_array<RecordField<Point>>({
//         record_field<&Point::x>("x"),
//         record_field<&Point::label>("label", WhenAbsent::Default),
//     });
//   };
//   JsonReading<Point> point = read_json<Point>(value);
//
// Arrays with too many elements are told how many there should be when JsonRecord also holds
// `static constexpr bool counts_elements = true`, as tagged records and those inside them do.
#pragma once

#include <algorithm>
#include <array>
#include <expected>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

#include "text/json.h"

namespace calculator {

/// Why a value was refused, in the host's words.
struct JsonFault {
  std::string message;
};
template <class T>
using JsonReading = std::expected<T, JsonFault>;

std::unexpected<JsonFault> invalid_type(const Json& found, std::string_view expected);
std::unexpected<JsonFault> invalid_length(std::size_t length, std::string_view expected);
std::unexpected<JsonFault> missing_field(std::string_view name);
/// "1 element", "3 elements"
std::string element_count(std::size_t count);

/// What a field that the host left out means.
enum class WhenAbsent : std::uint8_t {
  Fault,
  DefaultInObject,  // but arrays must hold it
  Default,
};

// One row of a record's field table. `read` is a plain function pointer that doesn't name the
// member's type, so fields of different types fit in one array.
template <class Record>
struct RecordField {
  std::string_view name;
  WhenAbsent when_absent;
  JsonReading<void> (*read)(const Json& value, Record& record);
};

template <class Record>
struct JsonRecord;

template <class T>
JsonReading<T> read_json(const Json& value);

// The member is a template argument, so each field gets a function of its own with the signature
// that RecordField needs. The member's type selects the reader. On a fault the member keeps the
// value it had.
template <auto member, class Record>
JsonReading<void> read_member(const Json& value, Record& record) {
  auto reading = read_json<std::remove_cvref_t<decltype(record.*member)>>(value);
  if (!reading) return std::unexpected(std::move(reading).error());
  record.*member = *std::move(reading);
  return {};
}
// Has no body: record_field names it inside decltype, just to deduce the class from the pointer to
// member.
template <class Record, class T>
Record record_of(T Record::*);
template <auto member>
constexpr auto record_field(std::string_view name, WhenAbsent when_absent = WhenAbsent::Fault) {
  using Record = decltype(record_of(member));
  return RecordField<Record>{name, when_absent, read_member<member, Record>};
}

// Goes through the entries of the object, not the fields, so the first bad value in key order is
// reported, and before any missing field. Names that no field has are skipped.
template <class Record>
JsonReading<Record> read_record_object(const Json& object) {
  constexpr auto& fields = JsonRecord<Record>::fields;
  // A field that the host left out keeps what default initialization gives it, so a number that
  // may be absent needs an initializer in Record.
  Record record;
  for (const auto& [name, value] : object.items()) {
    const auto* field = std::ranges::find(fields, name, &RecordField<Record>::name);
    if (field == fields.end()) continue;
    if (auto read = field->read(value, record); !read) return std::unexpected(read.error());
  }
  // Asks only whether the key is there. An explicit null counts as present and has already gone to
  // the field's reader.
  for (const auto& field : fields) {
    if (field.when_absent == WhenAbsent::Fault && !object.contains(field.name)) {
      return missing_field(field.name);
    }
  }
  return record;
}

// Matches elements to fields by position. With three fields of which only the last is
// WhenAbsent::Default, two elements are enough, while one gives "invalid length 1, expected struct
// Point with 3 elements".
template <class Record>
JsonReading<Record> read_record_array(std::span<const Json> elements) {
  constexpr auto& fields = JsonRecord<Record>::fields;
  Record record;
  for (std::size_t i = 0; i < fields.size(); ++i) {
    if (i < elements.size()) {
      if (auto read = fields[i].read(elements[i], record); !read) {
        return std::unexpected(read.error());
      }
    } else if (fields[i].when_absent != WhenAbsent::Default) {
      return invalid_length(i, fmt::format("{} with {}", JsonRecord<Record>::description,
                                           element_count(fields.size())));
    }
  }
  // Checked after the elements were read, so a bad value among them is reported rather than the
  // excess.
  if (elements.size() > fields.size()) {
    // Asks whether the specialization declares the name, not what its value is: declaring it as
    // false would count too.
    constexpr bool counts = requires { JsonRecord<Record>::counts_elements; };
    return invalid_length(elements.size(), counts ? element_count(fields.size()) + " in sequence"
                                                  : "fewer elements in array");
  }
  return record;
}

template <class T>
struct JsonReader {  // of records
  static JsonReading<T> read(const Json& value) {
    if (value.is_object()) return read_record_object<T>(value);
    if (value.is_array()) return read_record_array<T>(value.get_ref<const Json::array_t&>());
    return invalid_type(value, JsonRecord<T>::description);
  }
};

template <>
struct JsonReader<std::string> {
  static JsonReading<std::string> read(const Json& value) {
    if (!value.is_string()) return invalid_type(value, "a string");
    return value.get_ref<const std::string&>();
  }
};

template <>
struct JsonReader<bool> {
  static JsonReading<bool> read(const Json& value) {
    if (!value.is_boolean()) return invalid_type(value, "a boolean");
    return value.get<bool>();
  }
};

template <>
struct JsonReader<double> {
  static JsonReading<double> read(const Json& value) {
    // Integers pass as well: 5 is read as 5.0.
    if (!value.is_number()) return invalid_type(value, "a number");
    return value.get<double>();
  }
};

/// Any value, as it is.
template <>
struct JsonReader<std::shared_ptr<const Json>> {
  static JsonReading<std::shared_ptr<const Json>> read(const Json& value) {
    // Copies the tree, so the result doesn't depend on the life of the document it was read from.
    return std::make_shared<const Json>(value);
  }
};

// Lets a value be null. Whether the field may be left out altogether is still decided by its
// WhenAbsent.
template <class T>
struct JsonReader<std::optional<T>> {
  static JsonReading<std::optional<T>> read(const Json& value) {
    if (value.is_null()) return std::nullopt;
    return read_json<T>(value);
  }
};

template <class T>
struct JsonReader<std::vector<T>> {
  static JsonReading<std::vector<T>> read(const Json& value) {
    if (!value.is_array()) return invalid_type(value, "a sequence");
    std::vector<T> list;
    list.reserve(value.size());
    for (const Json& element : value) {
      auto reading = read_json<T>(element);
      // The first bad element ends the reading, and its fault is passed on without its position.
      if (!reading) return std::unexpected(std::move(reading).error());
      list.push_back(*std::move(reading));
    }
    return list;
  }
};

template <class T>
struct JsonReader<std::map<std::string, T, std::less<>>> {
  static JsonReading<std::map<std::string, T, std::less<>>> read(const Json& value) {
    if (!value.is_object()) return invalid_type(value, "a map");
    std::map<std::string, T, std::less<>> map;
    for (const auto& [key, element] : value.items()) {
      auto reading = read_json<T>(element);
      if (!reading) return std::unexpected(std::move(reading).error());
      // The object hands out its keys in ascending byte order, which is also the order of this
      // map. Each key thus belongs at the end, and the hint spares the search for its place.
      map.emplace_hint(map.end(), key, *std::move(reading));
    }
    return map;
  }
};

// Goes through a class template because the readers for optional, vector and map are partial
// specializations, which functions can't have.
template <class T>
JsonReading<T> read_json(const Json& value) {
  return JsonReader<T>::read(value);
}

}  // namespace calculator
