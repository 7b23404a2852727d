#pragma once

#include <string_view>

#define XML_DTD  // else the header keeps the limit on entities to itself
#include <expat.h>

#include "base/owned.h"

namespace docminer {

/// Reads XML in pieces and tells its elements and characters to the class that inherits. Names are
/// as written, with their prefix. References to entities that XML itself doesn't know have no text.
class XmlReader {
 public:
  XmlReader();
  virtual ~XmlReader() = default;

  /// False once it wants no more: it has enough, or the XML is malformed.
  bool feed(std::string_view piece);
  /// Call it at the end: whether everything was well formed. Elements may be left open.
  bool finish();

 protected:
  virtual void element_starts(std::string_view name, const char** attributes) = 0;
  /// `empty`: it was written as one tag.
  virtual void element_ends([[maybe_unused]] bool empty) {}
  virtual void characters([[maybe_unused]] std::string_view text) {}

  /// Wants no more.
  void stop() { end(State::Stopped); }

 private:
  enum class State { Beginning, Reading, Stopped, Malformed };

  void end(State state);
  void parse(std::string_view piece, bool last);

  Owned<XML_ParserStruct, XML_ParserFree> parser_;
  State state_ = State::Beginning;
  int depth_ = 0;
  std::size_t fed_ = 0;
};

}  // namespace docminer
