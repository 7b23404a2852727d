// The calculator: reads lines as people write them, "5 km in miles", "next friday + 3 weeks".
// `require('./numbrain')` loads it.
//
// What fails throws an `Error`, or rejects with one. Its `code` is "GenericFailure", or for wrong
// arguments "InvalidArg", "StringExpected" and the like.

/** Make one for each set of options, and use it for many lines. */
export class Calculator {
  constructor(options: CalculatorOptions);

  /**
   * The answer to a line: an `Outcome` as JSON text, or a promise of it when fetchers had to be
   * asked. A line without an answer throws, or rejects the promise; the message says why.
   *
   *     const { evaluation } = JSON.parse(await calculator.calculate('5 km in miles')) as Outcome;
   */
  calculate(request: ExpressionRequest): string | Promise<string>;

  /**
   * What `calculate` would ask the fetchers for this line; nothing is asked. There are no requests
   * when the line needs none, or when the fetcher for one of them is missing. `tokens` colour the
   * line as long as it has no answer.
   */
  externalFetchers(request: ExpressionRequest): { requests: ExternalRequest[]; tokens?: Token[] };

  /** Compares a price with an earlier one; null if that isn't above 0. The currency is a code. */
  stockChange(current: number, previous: number, currency: string): StockChange | null;

  /** The codes of all currencies that the calculator knows, with or without a rate. */
  supportedCurrencies(): { fiat: string[]; crypto: string[] };

  /** Replaces all rates of the options. An empty object changes nothing. */
  updateRates(rates: CurrencyRates): void;

  readonly buildProfile: 'release';
}

export type ExpressionRequest = string | number | bigint | { expression: string };

/** How much of each currency a US dollar buys, by code: `{ EUR: 0.86, BTC: 0.0000091 }`. */
export type CurrencyRates = Record<string, number | undefined>;

export interface CalculatorOptions {
  /** "en-US", "de-CH-u-ca-buddhist". Unknown parts take their defaults. */
  locale: string;
  /** What lines are for. By default "calculator". */
  inputMode?: InputMode;
  /** Without them currencies can't be converted. */
  rates?: CurrencyRates;
  /** Pixels in a rem; 16 by default. */
  remToPxRate?: number;
  /** 8 by default. */
  workHoursPerDay?: number;
  /** One character each. They count only together, and go before those of `localeProfile`. */
  decimalSeparator?: string;
  groupingSeparator?: string;
  /** The user's own conventions, in place of the locale's. */
  localeProfile?: LocaleProfileOptions;
  /** Whether the mode "calculator" knows colours, such as "#ff0000". By default it doesn't. */
  colorDetection?: boolean;

  // A line that needs outside data has an answer only if there is a fetcher for all of it.
  travelTimeFetcher?: Fetcher<TravelTimeRequest, TravelTimeData>;
  flightFetcher?: Fetcher<FlightRequest, FlightData>;
  /** Also asked for the place of a weather request that lacks position or time zone. */
  placeFetcher?: (request: PlaceRequest) => Promise<PlaceData | null | undefined>;
  weatherFetcher?: Fetcher<WeatherRequest, WeatherData>;
  /** What the weather fetcher can't answer, and isn't asked. */
  unsupportedWeatherFunctions?: WeatherFunction[];
  historicalCurrencyRateFetcher?: Fetcher<HistoricalRateRequest, HistoricalRateData>;
  /** With it "$AAPL" and "stock apple" are prices. */
  stockFetcher?: Fetcher<StockRequest, StockData>;
}

/**
 * What lines are for. "datePicker" answers like "calculator", but means the next date or time: "3
 * days" is the day in three days, and "12/25" the coming Christmas. "durationPicker" answers only
 * with durations; of a date or time it is the time until then. "color" answers only with colours.
 */
export const InputMode: {
  readonly Calculator: 'calculator';
  readonly DatePicker: 'datePicker';
  readonly DurationPicker: 'durationPicker';
  readonly Color: 'color';
};
export type InputMode = (typeof InputMode)[keyof typeof InputMode];

// Answers

export interface Outcome {
  evaluation: Evaluation;
  request: {
    expression: string;
    /** What kind of question the line was. */
    metadata: Question;
    /** The line in pieces, to be coloured. Empty for flights. */
    tokens: Token[];
  };
}

/** An answer: `description` is what people read, `result` the data behind it. */
export type Evaluation =
  /** Null is infinity. */
  | Answer<'decimal', number | null>
  /** 0.05 is 5%. */
  | Answer<'percentage', number>
  | Answer<'scientificNotation' | 'multiplier' | 'binary' | 'octal' | 'hexadecimal', number>
  | Answer<'fraction', { value: number; unit: null; parts?: FractionParts }>
  | Answer<'boolean', boolean>
  | Answer<'rawString' | 'pitch', string>
  | Answer<'unitExpression', Amount | { value: number; unitExpression: UnitFactor[] }>
  /** "50 km/hour". A rate without a value is endless. */
  | Answer<'unitRate', { value: number | null; of: Unit; per: Unit }>
  /** "05:30/km", in seconds. */
  | Answer<'pace', { value: number; of: Unit; per: Unit }>
  | Answer<'timespan', Partial<Record<TimespanUnit, number>>>
  | Answer<'laptime' | 'frametime', null>
  | Answer<'date', { date: IsoTime; hasExplicitTimeComponent: boolean; timeZone?: Zone }>
  | Answer<'datespan', { start: IsoTime; end: IsoTime }>
  /** Seconds or milliseconds since 1970, as the line asks. */
  | Answer<'timestamp', number>
  | Answer<'gpsCoordinates', Position>
  | Answer<'degreesMinutesSeconds', { degrees: number; minutes: number; seconds: number }>
  | Answer<'color', ColorResult>
  /** The description is "__weatherConditions_" and the result as JSON. */
  | Answer<'weather', WeatherResult>
  /** The description is the flight's designator. */
  | Answer<'flight', { status: 'found'; route: unknown } | { status: 'not-found' }>;

export interface Answer<Type extends string, Result> {
  type: Type;
  description: string;
  result: Result;
}

/** "2026-06-10T09:30:00.000Z" */
export type IsoTime = string;
/** Milliseconds since 1970. */
export type UnixTime = number;

export interface Amount {
  value: number;
  unit: Unit;
}
/** Of "kg·m/s²": kilograms 1, metres 1, seconds -2. */
export interface UnitFactor {
  unit: Unit;
  exponent: number;
}
export interface Unit {
  /** "kilometers", "currencyEUR" */
  identifier: string;
  /** "km", "EUR" */
  symbol: string;
  unitType: UnitType;
  baseUnitIdentifier: string;
  baseUnitSymbol: string | null;
  /** How many base units one of these is. Null for a currency without a rate. */
  baseUnitValue: number | null;
}

export type TimespanUnit =
  | 'year' | 'month' | 'weekOfYear' | 'day' | 'hour' | 'minute' | 'second' | 'nanosecond';

/** "-2 ¼" has the prefix "-2", the numerator "1" and the denominator "4". */
export interface FractionParts {
  prefix: string;
  numerator: string;
  denominator: string;
  suffix: string;
}

/** In degrees. */
export interface Position {
  latitude: number;
  longitude: number;
}

export interface Zone {
  /** "Europe/Paris" */
  identifier: string;
  /** "EDT"; "GMT+2" where there is no short name in use. */
  abbreviation: string;
  /** Seconds ahead of UTC. */
  offset: number;
}

export interface ColorResult {
  /** Each from 0 to 1. */
  srgb: { r: number; g: number; b: number; a: number };
  /** "Dark Slate Gray": also of a colour that merely looks the same. */
  name: string | null;
  /** How the line writes the colour: 'name' for "red", whose description is "#FF0000". */
  format: ColorFormat;
  /** The colour in every notation, to be copied. */
  formats: { id: ColorNotation; label: string; value: string }[];
  /** Whether the line calculated the colour, rather than named it. */
  computed: boolean;
}

// Questions

/** What kind of question a line was. */
export type Question =
  | { type: 'other' | 'customFunction' }
  // A line that is one value and nothing else.
  | { type: 'singleNumber'; value: number }
  | ({ type: 'singleUnitExpression' } & Amount)
  | { type: 'singleDatestamp'; value: UnixTime; timeZone: Zone | null }
  /** "5 km in miles" */
  | { type: 'conversion'; quantity: number; fromUnit: Unit; toUnit: Unit }
  /** "today + 3 weeks" */
  | {
      type: 'dateSeeking';
      startDate: UnixTime;
      direction: 'forward' | 'backward';
      /** One unit: `{ weekOfYear: 3 }`. */
      timespan: Partial<Record<TimespanUnit | 'weekday', number>>;
    }
  /** "days until christmas" */
  | { type: 'unitUntilDateSeeking'; toDate: UnixTime; unit: Unit }
  | {
      type: 'intervalBetweenDatesSeeking';
      startDate: UnixTime;
      endDate: UnixTime;
      /** Null when the line names none. */
      unit: Unit | null;
    }
  /** "time in Paris" */
  | { type: 'timeAtPlaceSeeking'; place: Place }
  | {
      type: 'timeDifferenceBetweenPlacesSeeking';
      date: UnixTime;
      firstPlace: Place;
      secondPlace: Place;
    }
  /** "3 pm in Tokyo" */
  | { type: 'timeConversionToPlace'; fromDate: UnixTime; toPlace: Place }
  | StockQuestion
  | TravelTimeQuestion;

export interface Place {
  name: string;
  /** A state is a 'country' too. Missing for a place that was fetched. */
  type?: 'city' | 'country' | 'airport' | 'timeZone';
  timeZone: Zone | null;
  gps?: { latitude: number | null; longitude: number | null };
  /** "FR" */
  countryCode?: string;
}

/** One stock and nothing else; the change is that since `previousClose`. */
export interface StockQuestion extends Partial<StockChange> {
  type: 'stockQuote';
  symbol: string;
  name?: string;
  exchange?: string;
  time?: number;
  delayed?: true;
  /** Outside trading hours, with the change since they ended. */
  extended?: { price: string; time?: number; session?: string } & Partial<StockChange>;
  /** What the fetcher gave. */
  chart?: unknown;
}
export interface StockChange {
  /** "+$1.20" */
  change: string;
  /** "+0.85%" */
  changePercent: string;
  /** "flat" where `changePercent` shows no change. */
  direction: 'up' | 'down' | 'flat';
}

export interface TravelTimeQuestion {
  type: 'travelTime';
  origin: string;
  destination: string;
  originTimeZone?: string;
  destinationTimeZone?: string;
  requestedMode?: TravelMode;
  /** The quickest, which is the answer. */
  selectedMode: TravelMode;
  estimates: { mode: TravelMode; seconds: number; description: string }[];
}

/** All tokens together are the line, less the blanks before it. */
export interface Token {
  text: string;
  type: TokenType;
  subtype?: TokenSubtype;
}

// Outside data

/**
 * Brings outside data; null or undefined if there is none, and then the line has no answer. Neither
 * has it when a member is missing or wrong: "Invalid stock provider data: missing field `price`".
 * What the fetcher throws reaches the caller of `calculate`.
 */
export type Fetcher<Request, Data> = (
  request: Request,
) => Data | null | undefined | Promise<Data | null | undefined>;

// In requests `asValue` says that the line calculates with the answer, "$AAPL * 3", rather than
// shows it.
export type ExternalRequest =
  | TravelTimeRequest
  | FlightRequest
  | PlaceRequest
  | WeatherRequest
  | HistoricalRateRequest
  | StockRequest;

export type TravelMode = 'walking' | 'driving' | 'transit';
export interface TravelTimeRequest {
  type: 'travelTime';
  origin: TravelPlace;
  destination: TravelPlace;
  /** Missing: every mode is welcome. */
  mode?: TravelMode;
  asValue?: true;
}
export interface TravelPlace {
  /** As it was typed, or "here". */
  name: string;
  latitude?: number;
  longitude?: number;
  timeZone?: string;
}
export interface TravelTimeData {
  estimates: { mode: TravelMode; seconds: number }[];
  originTimeZone?: string | null;
  destinationTimeZone?: string | null;
}

export interface FlightRequest {
  type: 'flight';
  /** "BA117" */
  designator: string;
  /** "2026-06-10" */
  date?: string;
}
/** `route` comes back in the answer as it is. */
export type FlightData = { status: 'found'; route: {} | null } | { status: 'not-found' };

export interface PlaceRequest {
  type: 'place';
  /** As it was typed, or "here". */
  location: string;
  /** What the line wants of the place; missing when it is the weather. */
  function?: 'currentTime' | 'lookup';
}
export interface PlaceData {
  name: string;
  /** "Europe/Paris" */
  timeZone: string;
  /** Needed for the weather. */
  latitude?: number | null;
  longitude?: number | null;
}

export interface HistoricalRateRequest {
  type: 'historicalCurrencyRate';
  /** "USD" */
  from: string;
  to: string;
  /** "2026-06-10" */
  date: string;
}
/** How much of `to` one of `from` bought. */
export interface HistoricalRateData {
  rate: number;
}

export interface StockRequest {
  type: 'stock';
  symbol: string;
  /** The symbol may also be a company's name. */
  search?: true;
  asValue?: true;
}
export type StockData = StockQuote | { status: 'not-found' };
export interface StockQuote {
  status: 'found';
  price: number;
  /** "USD" */
  currency: string;
  symbol?: string | null;
  name?: string | null;
  exchange?: string | null;
  previousClose?: number | null;
  delayed?: boolean;
  /** The price outside trading hours. */
  extended?: { price: number; time?: number | null; session?: string | null } | null;
  // Both come back in the answer as they are.
  time?: number | null;
  chart?: unknown;
}

export type WeatherFunction =
  | 'conditions' | 'currentTemperature' | 'apparentTemperature' | 'highTemperature'
  | 'lowTemperature' | 'humidity' | 'windSpeed' | 'sunrise' | 'sunset' | 'rainfallAmount'
  | 'snowfallAmount' | 'moonrise' | 'moonset' | 'precipitationChance' | 'precipitation'
  | 'cloudCover' | 'visibility' | 'windDirection' | 'dewPoint' | 'uvIndex' | 'pressure'
  | 'pressureDirection';
export interface WeatherRequest {
  type: 'weather';
  function: WeatherFunction;
  /** As it was typed, or "here". */
  location: string;
  displayLocation?: string;
  // The fetcher always gets these three; `externalFetchers` may not know them yet.
  latitude?: number;
  longitude?: number;
  timeZone?: string;
  forecastPeriod?: 'tomorrow' | 'thisWeekend';
  hoursAhead?: number;
  asValue?: true;
}

/**
 * Temperatures in °C, speeds in m/s, directions in degrees, rain and snow in mm, visibility in m,
 * pressure in hPa. Humidity, cloud cover and chances are fractions: 0.65 is 65%.
 *
 * Times are "2026-06-10T14:00:00Z", also with an offset, and dates "2026-06-10".
 *
 * Condition codes are "clearsky", "fair", "partlycloudy", "mostlycloudy", "cloudy", "fog", "wind",
 * "frigid", and "rain", "sleet" or "snow", which may have "light" or "heavy" before them, "showers"
 * and "andthunder" behind them: "heavyrainshowersandthunder". Two have one more s,
 * "lightssleetshowersandthunder" and "lightssnowshowersandthunder". Others are shown as clouds.
 */
export interface WeatherData {
  location: string;
  latitude: number;
  longitude: number;
  timeZone?: string | null;

  temperature: number;
  feelsLike: number;
  /** For people to read: "Light rain". */
  condition: string;
  conditionCode?: string | null;
  isNight?: boolean;
  humidity: number;
  windSpeed: number;
  windDirection?: number | null;
  sunrise?: string | null;
  sunset?: string | null;
  moonrise?: string | null;
  moonset?: string | null;
  rainfallAmount?: number | null;
  snowfallAmount?: number | null;
  precipitationChance?: number | null;
  cloudCover?: number | null;
  visibility?: number | null;
  dewPoint?: number | null;
  uvIndex?: number | null;
  pressure?: number | null;
  pressureDirection?: string | null;

  // Hour by hour: an entry of each list for each of the times.
  hourlyTimes?: string[] | null;
  hourlyTemperatures?: number[] | null;
  hourlyConditions?: string[] | null;
  hourlyConditionCodes?: string[] | null;
  hourlyIsNight?: boolean[] | null;
  hourlyWindSpeeds?: (number | null)[] | null;
  hourlyWindDirections?: (number | null)[] | null;
  hourlyPrecipitation?: (number | null)[] | null;
  hourlyPrecipitationChances?: (number | null)[] | null;

  // Day by day, today first.
  dailyDates?: string[] | null;
  dailyHighTemperatures?: number[] | null;
  dailyLowTemperatures?: number[] | null;
  dailyConditions?: string[] | null;
  dailyConditionCodes?: string[] | null;
  dailyWindSpeeds?: (number | null)[] | null;
  dailyWindDirections?: (number | null)[] | null;
  dailyPrecipitation?: (number | null)[] | null;
  dailyPrecipitationChances?: (number | null)[] | null;
}

/** The weather in an answer, in the units of `WeatherData`; null is what the fetcher left out. */
export interface WeatherResult extends WeatherNumbers, TemperatureRange {
  location: string;
  latitude: number;
  longitude: number;
  /** "21°" */
  currentTemperature: string | null;
  currentTemperatureCelsius: number | null;
  currentCondition: string;
  currentConditionSymbolName: WeatherConditionSymbol;
  /** Up to 8 hours from now on, or from `hoursAhead`. */
  hourlyForecast: HourlyForecast[];
  /** Up to 8 days. */
  dailyForecast: DailyForecast[];
  /** The forecast that the line asked for. */
  forecastMode?: 'hourly' | 'daily';
  hoursAhead?: number;
  /** The measure that the line asked for. */
  metric?: 'wind' | 'precipitation';
}
export interface HourlyForecast extends WeatherNumbers {
  /** "14:00" at the place. */
  time: string;
  temperature: string | null;
  temperatureCelsius: number | null;
  condition: string;
  conditionSymbolName: WeatherConditionSymbol;
}
export interface DailyForecast extends WeatherNumbers, TemperatureRange {
  /** "Today", "Tue" */
  day: string;
  condition: string;
  conditionSymbolName: WeatherConditionSymbol;
}
export interface WeatherNumbers {
  windSpeed: number | null;
  windDirection: number | null;
  precipitation: number | null;
  precipitationChance: number | null;
}
export interface TemperatureRange {
  highTemperature: string | null;
  highTemperatureCelsius: number | null;
  lowTemperature: string | null;
  lowTemperatureCelsius: number | null;
}

/** The pictures for kinds of weather. */
export const WeatherConditionSymbol: {
  readonly MostlyClear: 'mostlyClear';
  readonly MostlyCloudy: 'mostlyCloudy';
  readonly PartlyCloudy: 'partlyCloudy';
  readonly Thunderstorm: 'thunderstorm';
  readonly Drizzle: 'drizzle';
  readonly Sleet: 'sleet';
  readonly Snow: 'snow';
  readonly Rain: 'rain';
  readonly Fog: 'fog';
  readonly Overcast: 'overcast';
  readonly Cloudy: 'cloudy';
  readonly Clear: 'clear';
  readonly Moon: 'moon';
  readonly Wind: 'wind';
  readonly Snowflake: 'snowflake';
};
export type WeatherConditionSymbol =
  (typeof WeatherConditionSymbol)[keyof typeof WeatherConditionSymbol];

/**
 * The designator of a flight, "BA117" for "ba 117"; null for other texts. `strict` also refuses
 * blanks, and what rather is a word, a unit or a product, such as "A320", unless "flight" stands
 * before it.
 */
export function parseFlightDesignator(text: string, strict?: boolean | null): string | null;

// The user's conventions

/**
 * The time zone of every calculator in this process, in place of the system's: "Europe/Paris".
 * Throws if there is no such zone.
 */
export function setSystemTimeZone(timeZone: string): void;

/** How the user writes numbers and dates. A separator is one character. */
export interface LocaleProfileOptions {
  decimalSeparator: string;
  groupingSeparator: string;
  /** Others that the user may type in place of `groupingSeparator`. */
  inputGroupingSeparators: string[];
  /** 3 and 3 for 12,345,678; 3 and 2 for 1,23,45,678. */
  primaryGroupingSize: number;
  secondaryGroupingSize: number;
  /** With 2, 1234 has no separator and 12,345 has. */
  minimumGroupingDigits: number;
  /** "6/10", "10/6", "10.6." or "2026-06-10" */
  dateStyle: 'monthDay' | 'dayMonth' | 'dottedDayMonth' | 'yearMonthDay';
  hourCycle: 'h12' | 'h23';
  /** 12, January first. */
  monthNames: string[];
  /** 7, Monday first. */
  weekdayNames: string[];
  /** How results are written; by default as the options above say. */
  presentation?: LocalePresentation;
}

/**
 * Patterns are texts such as "{day} {month} {year}". They can also have {era}, {yearName},
 * {relatedYear}, {weekday}, {hour}, {minute}, {second} and {dayPeriod}.
 */
export interface LocalePresentation {
  /** "gregory", "hebrew": the calendar of dates. */
  calendar: string;
  tomorrow: string;
  yesterday: string;
  /** From 0 to 9: "٠١٢٣٤٥٦٧٨٩". */
  digits: string;
  negativePrefix: string;
  negativeSuffix: string;
  negativePercentPrefix: string;
  negativePercentSuffix: string;
  percentPrefix: string;
  percentSuffix: string;

  // Patterns
  date: string;
  monthDay: string;
  monthYear: string;
  dateTime: string;
  dateTimeSeconds: string;
  time: string;
  timeSeconds: string;

  hourCycle: 'h11' | 'h12' | 'h23' | 'h24';
  /** "09:30" rather than "9:30". */
  padHour: boolean;
  /** 24, one for each hour: "AM". */
  dayPeriods: string[];
  /** 12, January first. */
  months: string[];
  standaloneMonths: string[];
  shortMonths: string[];
  /** 7, Monday first. */
  weekdays: string[];
  shortWeekdays: string[];

  // Names of another calendar; `localeCalendarSamples` has a date for each.
  calendarMonths?: CalendarMonths;
  calendarStandaloneMonths?: CalendarMonths;
  calendarShortMonths?: CalendarMonths;
  /** As they stand before a year. */
  calendarMonthYearMonths?: CalendarMonths;
  eras?: Record<string, string>;
  yearNames?: Record<string, string>;
}

/** By month code: "M05", and "M05L" for a leap month. Names may differ in leap years. */
export type CalendarMonths = Record<string, { common?: string | null; leap?: string | null }>;

/**
 * A moment in each month, era and year of a calendar, "2020-02-15T12:00:00Z", for whoever makes the
 * names in `LocalePresentation`. Unknown calendars are taken for "gregory".
 */
export function localeCalendarSamples(calendar: string): {
  months: Record<string, { common?: string; leap?: string }>;
  eras: Record<string, string>;
  years: Record<string, string>;
};

// Long lists

export type ColorFormat =
  | 'hex' | 'rgb' | 'rgba' | 'hsl' | 'hsla' | 'hwb' | 'lab' | 'lch' | 'oklab' | 'oklch' | 'hsv'
  | 'hsb' | 'cmyk' | 'color' | 'nsColor' | 'uiColor' | 'name';
export type ColorNotation =
  | 'hex' | 'hexAlpha' | 'rgba' | 'rgbaPercentage' | 'rgbCss4' | 'hsl' | 'hsla' | 'hslCss4' | 'hwb'
  | 'lab' | 'lch' | 'oklab' | 'oklch' | 'nsColor' | 'uiColor';

export type UnitType =
  | 'absorbedDose' | 'acceleration' | 'amountOfSubstance' | 'angle' | 'angularVelocity' | 'area'
  | 'catalyticActivity' | 'concentrationMass' | 'currency' | 'dataStorage' | 'dataTransfer'
  | 'dispersion' | 'doseEquivalent' | 'duration' | 'dynamicViscosity' | 'electricalCapacitance'
  | 'electricalInductance' | 'electricCharge' | 'electricConductance' | 'electricCurrent'
  | 'electricPotential' | 'electricResistance' | 'energy' | 'exposure' | 'force' | 'frameRate'
  | 'frames' | 'frequency' | 'fuelConsumption' | 'fuelEconomy' | 'illuminance'
  | 'kinematicViscosity' | 'length' | 'luminance' | 'luminousFlux' | 'luminousIntensity'
  | 'magneticFieldStrength' | 'magneticFlux' | 'magneticFluxDensity' | 'mass' | 'other' | 'period'
  | 'power' | 'pressure' | 'radioactivity' | 'ratio' | 'screenDensity' | 'solidAngle' | 'speed'
  | 'substanceConcentraion' | 'temperature' | 'torque' | 'volume' | 'volumetricFlowRate';

export type TokenType =
  | 'boolean' | 'bracket' | 'colon' | 'color' | 'conjunctionWord' | 'converterSymbol'
  | 'dateComponents' | 'dateQualifier' | 'datestamp' | 'dateWord' | 'dynamicPlace' | 'functionName'
  | 'number' | 'operator' | 'other' | 'percentageSymbol' | 'percentageWord' | 'periodicity'
  | 'statisticType' | 'substance' | 'timespanWord' | 'timezone' | 'typeName' | 'unit'
  | 'weatherFunction' | 'whitespace' | 'wordComment';
export type TokenSubtype =
  | '`true`' | '`false`'
  | 'openBracket' | 'closeBracket'
  | 'conjunctionWordAnd'
  | 'converterSymbolAs' | 'converterSymbolIn' | 'converterSymbolTo'
  | 'dateQualifierNext' | 'dateQualifierPrevious'
  | 'dateWordAm' | 'dateWordMonthOfYear' | 'dateWordPm' | 'dateWordTime'
  | 'squareRootSymbol'
  | 'binaryNumber' | 'decimalNumber' | 'hexadecimalNumber' | 'octalNumber' | 'ordinalNumber'
  | 'additionOperator' | 'bitwiseAndOperator' | 'bitwiseLeftShiftOperator' | 'bitwiseOrOperator'
  | 'bitwiseRightShiftOperator' | 'bitwiseXorOperator' | 'divisionOperator' | 'equalTo'
  | 'greaterThan' | 'greaterThanOrEqualTo' | 'lessThan' | 'lessThanOrEqualTo'
  | 'logicalAndOperator' | 'logicalOrOperator' | 'modOperator' | 'multiplicationOperator'
  | 'notEqualTo' | 'powerOperator' | 'reverseSubtractionOperator' | 'subtractionOperator'
  | 'periodWordMonthly' | 'periodWordYearly'
  | 'statisticWordCount' | 'statisticWordGCD' | 'statisticWordGreater' | 'statisticWordLCM'
  | 'statisticWordLesser' | 'statisticWordStandardDeviation' | 'statisticWordTotal';
