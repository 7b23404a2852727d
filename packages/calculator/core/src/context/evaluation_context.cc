/*
 * Builds the configuration with placeholder rates on first request and drops it when new rates
 * arrive, so the next request rebuilds it.
 */
#include "context/evaluation_context.h"

namespace calculator {
const CalculatorConfig& EvaluationContext::provider_config() const {
  if (!provider_config_) {
    provider_config_ = config_;
    provider_config_->currency_rates = with_placeholder_rates(config_.currency_rates);
  }
  return *provider_config_;
}

// A reference that provider_config() returned earlier must not be used after this.
void EvaluationContext::update_rates(CurrencyRates rates) {
  config_.currency_rates = std::move(rates);
  provider_config_.reset();
}

}  // namespace calculator
