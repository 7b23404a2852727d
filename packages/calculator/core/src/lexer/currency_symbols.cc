// What the signs and abbreviations of currencies mean.
#include "lexer/currency_symbols.h"

#include <algorithm>
#include <iterator>

#include "text/words.h"

namespace calculator {
namespace {

/// The sign that a currency has in its own places.
struct LocalSymbol {
  std::string_view currency;
  // UTF-8, compared byte for byte, so case, points and invisible marks all count: "kr" and "kr."
  // are different symbols.
  std::string_view symbol;
  // Ids parted by spaces. Where a list runs over several string literals, each but the last has to
  // end in a space, or two ids would fuse into one.
  std::string_view locales;
};
// A currency may have several rows, as CAD has "$" and "CA$" for different locales. The order of
// the rows changes no result, since a row that matches can only give the currency in use. The
// escapes are characters that hardly show in print: U+200F is the right-to-left mark, U+200B a
// zero-width space and U+202F a narrow no-break space. They belong to the symbol, and a lookup
// without them misses the row.
constexpr LocalSymbol kLocalSymbols[] = {
    {"AED", "د.إ.\u200F", "ar-ae"},
    {"AFN", "؋", "fa-af ps-af uz-af"},
    {"ALL", "Lekë", "sq-al"},
    {"AMD", "֏", "hy-am"},
    {"AOA", "Kz", "ln-ao pt-ao"},
    {"ARS", "$", "en-ar es-ar"},
    {"AUD", "$", "en-au en-cc en-cx en-ki en-nf en-nr en-tv"},
    {"AWG", "Afl.", "nl-aw"},
    {"AZN", "₼", "az-az"},
    {"BAM", "KM", "bs-ba hr-ba sr-ba"},
    {"BBD", "$", "en-bb"},
    {"BDT", "৳", "bn-bd ccp-bd en-bd"},
    {"BHD", "د.ب.\u200F", "ar-bh"},
    {"BIF", "FBu", "en-bi fr-bi rn-bi"},
    {"BMD", "$", "en-bm"},
    {"BND", "$", "en-bn ms-bn"},
    {"BOB", "Bs", "es-bo qu-bo"},
    {"BSD", "$", "en-bs"},
    {"BTN", "Nu.", "dz-bt"},
    {"BWP", "P", "en-bw tn-bw"},
    {"BYN", "Br", "be-by ru-by"},
    {"BZD", "$", "en-bz es-bz"},
    {"CAD", "$", "en-ca es-ca fr-ca"},
    {"CAD", "CA$", "csw-ca iu-ca mic-ca moh-ca pqm-ca"},
    {"CDF", "FC", "fr-cd ln-cd lu-cd sw-cd"},
    {"CLP", "$", "en-cl es-cl"},
    {"CNY", "CN¥", "hmn-cn kk-cn ko-cn yue-cn za-cn"},
    {"CNY", "¥", "bo-cn en-cn ii-cn zh-cn"},
    {"CNY", "￥", "ug-cn"},
    {"COP", "$", "en-co es-co yrl-co"},
    {"CRC", "₡", "es-cr"},
    {"CUP", "$", "es-cu"},
    {"CVE", "\u200B", "en-cv kea-cv pt-cv"},
    {"DJF", "Fdj", "ar-dj fr-dj so-dj"},
    {"DKK", "kr.", "da-dk da-gl en-dk fo-dk kl-gl"},
    {"DOP", "RD$", "es-do"},
    {"DZD", "DA", "fr-dz kab-dz"},
    {"DZD", "د.ج.\u200F", "ar-dz"},
    {"EGP", "ج.م.\u200F", "ar-eg"},
    {"ERN", "Nfk", "ar-er byn-er en-er gez-er ti-er tig-er"},
    {"ETB", "Br", "om-et so-et ti-et wal-et"},
    {"ETB", "ብር", "am-et"},
    {"FJD", "$", "en-fj"},
    {"FKP", "£", "en-fk"},
    {"GEL", "₾", "en-ge ka-ge os-ge"},
    {"GHS", "GH₵", "ak-gh ee-gh en-gh ff-gh ha-gh"},
    {"GIP", "£", "en-gi"},
    {"GMD", "D", "en-gm ff-gm"},
    {"GNF", "FG", "ff-gn fr-gn kpe-gn"},
    {"GNF", "߿", "nqo-gn"},
    {"GTQ", "Q", "es-gt"},
    {"GYD", "$", "en-gy"},
    {"HNL", "L", "es-hn"},
    {"HTG", "G", "fr-ht"},
    {"IQD", "د.ع.\u200F", "ar-iq ckb-iq lrc-iq"},
    {"IRR", "ریال", "fa-ir"},
    {"ISK", "kr.", "is-is"},
    {"JMD", "$", "en-jm"},
    {"JOD", "د.أ.\u200F", "ar-jo"},
    {"JPY", "JP¥", "ain-jp zh-jp"},
    {"KES", "Ksh",
     "dav-ke ebu-ke en-ke guz-ke kam-ke ki-ke kln-ke luo-ke luy-ke mas-ke mer-ke om-ke "
     "saq-ke so-ke sw-ke teo-ke"},
    {"KGS", "сом", "ky-kg ru-kg"},
    {"KHR", "៛", "km-kh"},
    {"KMF", "CF", "ar-km fr-km"},
    {"KWD", "د.ك.\u200F", "ar-kw"},
    {"KYD", "$", "en-ky"},
    {"LAK", "₭", "lo-la"},
    {"LBP", "ل.ل.\u200F", "ar-lb"},
    {"LKR", "Rs.", "ta-lk"},
    {"LKR", "රු.", "si-lk"},
    {"LRD", "$", "en-lr ff-lr kpe-lr vai-lr"},
    {"LYD", "د.ل.\u200F", "ar-ly"},
    {"MAD", "د.م.\u200F", "ar-eh ar-ma"},
    {"MDL", "L", "ro-md ru-md"},
    {"MGA", "Ar", "en-mg fr-mg mg-mg"},
    {"MKD", "den", "sq-mk"},
    {"MKD", "ден.", "mk-mk"},
    {"MMK", "K", "my-mm"},
    {"MNT", "₮", "mn-mn"},
    {"MOP", "MOP$", "en-mo pt-mo yue-mo zh-mo"},
    {"MRU", "UM", "ff-mr fr-mr"},
    {"MRU", "أ.م.", "ar-mr"},
    {"MUR", "Rs", "en-mu fr-mu mfe-mu"},
    {"MVR", "Rf", "en-mv"},
    {"MVR", "ރ.", "dv-mv"},
    {"MWK", "MK", "en-mw"},
    {"MXN", "$", "en-mx es-mx"},
    {"MZN", "MTn", "mgh-mz pt-mz seh-mz"},
    {"NAD", "$", "af-na en-na naq-na"},
    {"NIO", "C$", "es-ni"},
    {"NOK", "kr", "en-no nb-no nb-sj nn-no se-no"},
    {"NPR", "नेरू", "ne-np"},
    {"NZD", "$", "en-ck en-nu en-nz en-pn en-tk mi-nz"},
    {"OMR", "ر.ع.\u200F", "ar-om"},
    {"PAB", "B/.", "es-pa"},
    {"PEN", "S/", "es-pe qu-pe"},
    {"PGK", "K", "en-pg"},
    {"PKR", "ر", "pa-pk"},
    {"PYG", "Gs.", "es-py"},
    {"PYG", "₲", "gn-py"},
    {"QAR", "ر.ق.\u200F", "ar-qa"},
    {"RWF", "RF", "en-rw fr-rw rw-rw"},
    {"SAR", "ر.س.\u200F", "ar-sa"},
    {"SBD", "$", "en-sb"},
    {"SCR", "SR", "en-sc fr-sc"},
    {"SDG", "ج.س.", "ar-sd"},
    {"SEK", "kr", "en-se se-se sv-se"},
    {"SGD", "$", "en-sg ms-sg ta-sg zh-sg"},
    {"SHP", "£", "en-sh"},
    {"SLE", "Le", "en-sl ff-sl"},
    {"SOS", "S", "ar-so so-so"},
    {"SRD", "$", "nl-sr"},
    {"SSP", "£", "ar-ss en-ss nus-ss"},
    {"STN", "Db", "pt-st"},
    {"SYP", "LS", "fr-sy"},
    {"SYP", "ل.س.\u200F", "ar-sy syr-sy"},
    {"SZL", "E", "en-sz ss-sz"},
    {"TJS", "сом.", "tg-tj"},
    {"TND", "DT", "fr-tn"},
    {"TND", "د.ت.\u200F", "ar-tn"},
    {"TOP", "T$", "en-to to-to"},
    {"TTD", "$", "en-tt"},
    {"TWD", "$", "en-tw zh-tw"},
    {"UGX", "USh", "cgg-ug en-ug lg-ug nyn-ug sw-ug teo-ug xog-ug"},
    {"USD", "US$", "cho-us en-dg en-fm en-io en-pw en-tc en-vg nv-us pt-tl sm-as"},
    {"UYU", "$", "es-uy"},
    {"UZS", "soʻm", "uz-uz"},
    {"VED", "Bs.D", "es-ve"},
    {"VUV", "VT", "en-vu fr-vu"},
    {"WST", "WS$", "en-ws"},
    {"XAF", "FCFA",
     "agq-cm ar-td bas-cm dua-cm en-cm es-gq ewo-cm ff-cm fr-cf fr-cg fr-cm fr-ga fr-gq fr-td "
     "jgo-cm kkj-cm ksf-cm ln-cf ln-cg mgo-cm mua-cm nmg-cm nnh-cm pt-gq sg-cf yav-cm"},
    {"XCD", "$", "en-ag en-ai en-dm en-gd en-kn en-lc en-ms en-vc"},
    {"XCG", "Cg.", "en-sx es-cw nl-cw nl-sx"},
    {"XOF", "F\u202FCFA",
     "blo-bj bm-ml dje-ne dyo-sn ee-tg ff-bf ff-gw ff-ne ff-sn fr-bf fr-bj fr-ci fr-ml "
     "fr-ne fr-sn fr-tg ha-ne khq-ml pt-gw ses-ml twq-ne wo-sn yo-bj"},
    {"XPF", "FCFP", "fr-nc fr-pf fr-wf"},
    {"YER", "ر.ي.\u200F", "ar-ye"},
    {"ZAR", "R", "af-za en-ls en-za nr-za nso-za ss-za st-ls st-za tn-za ts-za ve-za xh-za zu-za"},
    {"ZMW", "K", "bem-zm en-zm"},
};

/// Names and signs that several currencies share. In the place of each they mean that one.
struct SharedNames {
  // Separate words, matched one at a time. currency_symbols() does not look here, so a sign also
  // needs a row in one of the other two tables to be listed.
  std::string_view names;
  std::string_view currencies;
};
// "$" stands in two rows because ARS and the others in the second share the sign but not the word:
// with ARS in use "$" is a shared name and "dollar" is not. DOP and PHP share "peso" but not "$".
constexpr SharedNames kSharedNames[] = {
    {"Rs rupee rupees", "INR LKR MUR NPR PKR SCR"},
    {"kr", "DKK ISK NOK SEK"},
    {"$ dollar dollars",
     "AUD BBD BMD BND BSD BZD CAD FJD GYD HKD JMD KYD LRD NAD NZD SBD SGD SRD TTD TWD USD XCD"},
    {"$", "ARS CLP COP CUP MXN UYU"},
    {"peso pesos", "ARS CLP COP CUP DOP MXN PHP UYU"},
};

/// Everywhere else.
struct CommonSymbol {
  std::string_view symbol;
  // Not bound to three letters: the row for "丰" has "Satoshi".
  std::string_view currency;
};
// The last resort of currency_of_symbol(), whatever the locale. The first row with the symbol is
// taken, so a second one for it would have no effect. A local row can overrule this table: "C$" is
// CAD here, but NIO in es-ni while NIO is in use.
constexpr CommonSymbol kCommonSymbols[] = {
    {"$", "USD"},   {"A$", "AUD"},  {"AED", "AED"},    {"C$", "CAD"},  {"CHF", "CHF"},
    {"Ft", "HUF"},  {"HK$", "HKD"}, {"Kč", "CZK"},     {"NT$", "TWD"}, {"NZ$", "NZD"},
    {"R$", "BRL"},  {"RM", "MYR"},  {"Rp", "IDR"},     {"Rs", "PKR"},  {"S$", "SGD"},
    {"TSh", "TZS"}, {"kn", "HRK"},  {"kr", "DKK"},     {"lei", "RON"}, {"zl", "PLN"},
    {"zł", "PLN"},  {"£", "GBP"},   {"¥", "JPY"},      {"лв", "BGN"},  {"฿", "THB"},
    {"₦", "NGN"},   {"₩", "KRW"},   {"₪", "ILS"},      {"₫", "VND"},   {"€", "EUR"},
    {"₱", "PHP"},   {"₴", "UAH"},   {"₸", "KZT"},      {"₹", "INR"},   {"₺", "TRY"},
    {"₽", "RUB"}, {"₿", "BTC"}, {"丰", "Satoshi"}, {"﷼", "SAR"},
};

}  // namespace

std::vector<std::string_view> currency_symbols() {
  std::vector<std::string_view> symbols;
  for (const LocalSymbol& row : kLocalSymbols) symbols.push_back(row.symbol);
  for (const CommonSymbol& row : kCommonSymbols) symbols.push_back(row.symbol);
  // unique() drops only equal neighbours, so the sort has to come first. "$" stands in many rows,
  // and "Rs" in both tables.
  std::ranges::sort(symbols);
  const auto repeated = std::ranges::unique(symbols);
  // unique() leaves the length of the vector as it was; the tail that it returns still has to be
  // cut off.
  symbols.erase(repeated.begin(), repeated.end());
  return symbols;
}

// Goes from the narrowest meaning to the widest: a row for this locale and currency, then a sign
// that the currency shares, then the common table. With SEK in use, "kr" is SEK in sv-se by the
// first step and in en-us by the second; with EUR in use both fail and the third gives DKK. "K"
// has rows only for MMK, PGK and ZMW, so with another currency in use the result is empty.
std::string_view currency_of_symbol(std::string_view symbol, const LocaleProfile& locale) {
  for (const LocalSymbol& row : kLocalSymbols) {
    // The place alone is not enough: in en-au with USD in use the AUD row is passed over, and "$"
    // becomes USD in the next step.
    if (row.currency == locale.currency_code && row.symbol == symbol &&
        lists_word(row.locales, locale.locale_id)) {
      return row.currency;
    }
  }
  // This view is of the locale's field and not of a table here, so it lasts only as long as the
  // text behind that field. read_currency() copies it into its token.
  if (is_shared_name(symbol, locale.currency_code)) return locale.currency_code;
  const auto* common = std::ranges::find(kCommonSymbols, symbol, &CommonSymbol::symbol);
  return common == std::end(kCommonSymbols) ? std::string_view() : common->currency;
}

bool is_shared_name(std::string_view name, std::string_view currency) {
  // Name and currency have to meet in the same row; a name may stand in several.
  return std::ranges::any_of(kSharedNames, [&](const SharedNames& row) {
    return lists_word(row.names, name) && lists_word(row.currencies, currency);
  });
}

}  // namespace calculator
