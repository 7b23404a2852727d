// Parts of a result as the host reads them: units, currencies, time zones and places.
#pragma once

#include <optional>
#include <string_view>

#include "parser/notes.h"
#include "text/json_text.h"
#include "time/date_value.h"
#include "units/money.h"

namespace calculator {

JsonText describe_number(const Decimal& value);

JsonText describe_unit(UnitRow unit);
/// A currency is worth dollars; null where the rates don't tell how many.
JsonText describe_currency(std::string_view code, const CurrencyRates& rates);
/// "cents" of a currency.
JsonText describe_minor_currency(const MinorCurrencyUnit& unit, std::string_view code,
                                 const CurrencyRates& rates);
JsonText describe_conversion_unit(const ConversionUnit& unit, const CurrencyRates& rates);

/// The zone with its offset now; null for a zone that does not exist. Without a zone: the system's.
JsonText describe_zone(const std::optional<ZoneSpec>& zone, const Clock& clock);
/// The zone with its offset at an instant.
JsonText describe_zone_at(const std::optional<ZoneSpec>& zone, std::int64_t unix_millis,
                          const Clock& clock);

JsonText describe_place_zone(const ZoneReference& place, const Clock& clock);
JsonText describe_place(const ZoneReference& place, const Clock& clock);

}  // namespace calculator
