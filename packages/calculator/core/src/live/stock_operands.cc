/*
 * Rewrites a line that mentions stocks so that each stock token carries a trial price of 1 USD,
 * and notes in the slots which token waits for which quote. A cheap look at the text comes first.
 * Then the line is tokenized under one combination of readings after another, and the first whose
 * priced tokens parse is returned.
 */
#include "live/stock_operands.h"

#include <algorithm>

#include "lexer/tokenizer.h"
#include "live/trial_parse.h"
#include "parser/parser.h"
#include "text/ascii.h"

namespace calculator {
namespace {

constexpr std::uint32_t kMostChoices = 6;
constexpr std::size_t kMostRequests = 8;

bool may_name_stock(std::string_view line) {
  return line.contains('$') || to_ascii_lower(line).contains("stock");
}

/// The line with a trial price for each stock, if it can be calculated so.
std::optional<RewrittenLine> price_stocks(Tokens tokens, const CalculatorConfig& config) {
  static const auto kTrialPrice = std::make_shared<const CalcValue>(TextUnitQuantity{1, "USD"});
  RewrittenLine line{.tokens = std::move(tokens)};
  for (std::size_t index = 0; index < line.tokens.size(); ++index) {
    const auto* stock = line.tokens[index].as<token::StockTicker>();
    if (stock == nullptr) continue;
    line.slots.push_back(
        {index, StockRequest{stock->symbol, stock->search, line.tokens.size() > 1}});
    line.tokens[index].kind = token::StockTicker{stock->symbol, stock->search, kTrialPrice};
  }
  if (line.slots.empty() || requests_of(line).size() > kMostRequests) return std::nullopt;

  ParserContext context(line.tokens, config);
  // Only a line that makes no sense is refused. Other errors may come from the trial price and
  // pass.
  if (is_misread(parse_expression(context))) return std::nullopt;
  line.annotations = context.annotations();
  return line;
}

}  // namespace

std::optional<RewrittenLine> read_stock_operands(std::string_view line,
                                                 const CalculatorConfig& config) {
  if (!config.stock_lookup || !may_name_stock(line)) return std::nullopt;
  // Every combination of readings where the line has two, the usual ones first.
  std::uint32_t choices = 0;
  // The bound grows inside the loop, as the number of ambiguous spots is known only after
  // tokenizing. With none, mask 1 already ends it; with two, masks 0 to 3 are tried; the cap of 6
  // allows 64 passes.
  for (std::uint32_t mask = 0; mask >> choices == 0; ++mask) {
    AmbiguityChoices readings{.mask = mask};
    Result<Tokens> tokens = tokenize(line, config, readings);
    choices = std::max(choices, std::min(readings.counter, kMostChoices));
    if (!tokens) continue;
    if (auto priced = price_stocks(*std::move(tokens), config)) return priced;
  }
  return std::nullopt;
}

}  // namespace calculator
