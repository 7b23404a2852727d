// A value as the host shows it: a text, the data behind the text, and the kind of result.
#pragma once

#include <string>
#include <string_view>

#include "parser/parser_context.h"
#include "text/json_text.h"

namespace calculator {

struct ResultPresentation {
  std::string text;
  JsonText value;
  std::string_view kind;  // "decimal", "unitExpression"
};

/// Obeys the notes of the parse: "in feet and inches", "in cents", "scientific".
Result<ResultPresentation> present(const CalcValue& value, const ParserContext& parsed);

// One kind of value each; those that take more than a few lines have files of their own.

// fraction_presentation.cc
ResultPresentation present(const FlaggedDecimal& value, const ParserContext& parsed);
ResultPresentation present(const MarkedNumber& value, const ParserContext& parsed);
// quantity_presentation.cc
ResultPresentation present(const Quantity& value, const ParserContext& parsed);
ResultPresentation present(const CompoundQuantity& value, const ParserContext& parsed);
ResultPresentation present(const TextUnitQuantity& value, const ParserContext& parsed);
ResultPresentation present(const UnitRate& value, const ParserContext& parsed);
ResultPresentation present(const TextUnitRate& value, const ParserContext& parsed);
ResultPresentation present(const CurrencyPairRate& value, const ParserContext& parsed);
ResultPresentation present(const Pace& value, const ParserContext& parsed);
// time_presentation.cc
ResultPresentation present(const Timespan& value, const ParserContext& parsed);
ResultPresentation present(const Laptime& value, const ParserContext& parsed);
ResultPresentation present(const Frametime& value, const ParserContext& parsed);
Result<ResultPresentation> present(const Date& value, const ParserContext& parsed);
Result<ResultPresentation> present(const NamedDate& value, const ParserContext& parsed);
Result<ResultPresentation> present(const Datespan& value, const ParserContext& parsed);
// color_presentation.cc
ResultPresentation present(const Color& value, const ParserContext& parsed);

}  // namespace calculator
