// A line in which every phrase that needs outside data is one token. The line is read twice by the
// same readers: first to learn what to fetch, then to put what was fetched into those tokens.
#pragma once

#include <cstddef>
#include <vector>

#include "lexer/token.h"
#include "live/external_request.h"
#include "parser/notes.h"

namespace calculator {

/// A token that holds a trial value until the data for its request is there.
struct DataSlot {
  std::size_t token = 0;
  ExternalRequest request;
};

struct RewrittenLine {
  Tokens tokens;
  std::vector<DataSlot> slots = {};          // in the order of the line
  std::vector<Annotation> annotations = {};  // of the parse that accepted the tokens
};

/// Whether what is fetched for one request also answers the other: all weather at one place comes
/// in one record, and the case of a place's name doesn't matter.
bool have_same_answer(const ExternalRequest& a, const ExternalRequest& b);
/// What the host is asked for the line, each answer once.
std::vector<ExternalRequest> requests_of(const RewrittenLine& line);

}  // namespace calculator
