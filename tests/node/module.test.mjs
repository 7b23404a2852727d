// What the module shows, and what it says to values that it can't use.
import { deepStrictEqual as equal } from 'node:assert';
import { test } from 'node:test';

import { make, numbrain, thrown } from './helpers.mjs';

const { Calculator, InputMode, WeatherConditionSymbol } = numbrain;
const endless = [];
endless.length = 4294967295;
const cyclic = { expression: '1' };
cyclic.self = cyclic;

test('exports stand in their order', () => {
  equal(Object.keys(numbrain), [
    'setSystemTimeZone',
    'localeCalendarSamples',
    'parseFlightDesignator',
    'WeatherConditionSymbol',
    'InputMode',
    'Calculator',
  ]);
  equal(Object.keys(Calculator.prototype), [
    'buildProfile',
    'calculate',
    'externalFetchers',
    'stockChange',
    'supportedCurrencies',
    'updateRates',
  ]);
});

test('enumerations are frozen and hide their keys', () => {
  equal(Reflect.set(InputMode, 'Color', 'x'), false);
  equal(Object.keys(InputMode), []);
  equal(
    Object.getOwnPropertyNames(InputMode).map((key) => InputMode[key]),
    ['calculator', 'datePicker', 'durationPicker', 'color'],
  );
  equal(Object.getOwnPropertyNames(WeatherConditionSymbol).length, 15);
});

test('a foreign receiver is refused after the arguments', () => {
  const { calculate, stockChange } = Calculator.prototype;
  const refusal = [
    'InvalidArg',
    'Failed to unwrap exclusive reference of `Calculator` type from napi value',
  ];
  equal(thrown(() => calculate.call({}, '1+1')), refusal);
  equal(thrown(() => calculate('1+1')), refusal);
  equal(thrown(() => Calculator.prototype.buildProfile), refusal);
  equal(thrown(() => stockChange.call({}, '1', 2, 'USD'))[0], 'NumberExpected');
  equal(thrown(() => Calculator({ locale: 'en-US' }))[0], 'InvalidArg');
});

test('numbers of any size are lines', () => {
  const line = (request) => JSON.parse(make().calculate(request)).request.expression;
  equal([2n ** 64n, -(2n ** 63n) - 1n, 5, 1.5].map(line), [
    '18446744073709551616',
    '-9223372036854775809',
    '5',
    '1.5',
  ]);
});

test('a change of prices has no noise of binary numbers', () => {
  equal(make().stockChange(1.9 * 1.05, 1.9, 'USD').change, '+$0.10');
});

test('options are refused by name', () => {
  const on = (options) => thrown(() => make(options));
  equal(thrown(() => new Calculator()), ['ObjectExpected', 'Failed to get property']);
  equal(thrown(() => new Calculator(5)), ['InvalidArg', 'Missing field `locale`']);
  equal(on({ inputMode: 'Calculator' }), [
    'InvalidArg',
    'value `Calculator` does not match any variant of enum `InputMode` on CalculatorOptions.inputMode',
  ]);
  equal(on({ stockFetcher: null }), [
    'InvalidArg',
    'Create reference failed on CalculatorOptions.stockFetcher',
  ]);
  equal(on({ unsupportedWeatherFunctions: ['humidity', 'Humidity'] }), [
    'GenericFailure',
    'Unknown weather function Humidity',
  ]);
  equal(on({ localeProfile: {} }), [
    'InvalidArg',
    'Missing field `decimalSeparator` on CalculatorOptions.localeProfile',
  ]);
  equal(on({ unsupportedWeatherFunctions: endless })[0], 'StringExpected');
  equal(on({ rates: { EUR: '0.9' } })[0], 'NumberExpected');
  for (const locale of [cyclic, Symbol(), () => 1, new Proxy({}, { get: () => null.x })]) {
    const [code, message] = on({ locale });
    equal([code, message.endsWith(' on CalculatorOptions.locale')], ['StringExpected', true]);
  }
});

test('what JavaScript code throws comes back as it was', () => {
  const mine = { not: 'an Error' };
  const getter = {
    get locale() {
      throw mine;
    },
  };
  equal(thrown(() => new Calculator(getter)), ['not an Error', mine]);
});
