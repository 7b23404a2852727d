// Lines that need the host's fetchers.
import { deepStrictEqual as equal } from 'node:assert';
import { test } from 'node:test';

import { answer, make, quote, rejected, text, thrown } from './helpers.mjs';

const smallville = {
  name: 'Smallville, Kansas',
  timeZone: 'America/Chicago',
  latitude: 38.5,
  longitude: -98.5,
};
const weather = { temperature: 21, condition: 'Clear', humidity: 0.65, windSpeed: 3 };
const weatherThere = { ...weather, feelsLike: 20, location: 'x', latitude: 1, longitude: 2 };

test('fetched values belong to the questions, in whatever order they arrive', async () => {
  const asked = [];
  const calculator = make({
    stockFetcher(question) {
      asked.push(question);
      const isFirst = asked.length === 1;
      return new Promise((resolve) =>
        setTimeout(resolve, isFirst ? 20 : 1, quote({ price: isFirst ? 12.5 : 2.5 })),
      );
    },
  });
  equal(await text(calculator, '$AAPL - $MSFT'), '$10.00');
  equal(asked, [
    { asValue: true, symbol: 'AAPL', type: 'stock' },
    { asValue: true, symbol: 'MSFT', type: 'stock' },
  ]);
});

test('an unknown place is fetched before its weather', async () => {
  const asked = [];
  const calculator = make({
    placeFetcher: async (question) => asked.push(question) && smallville,
    weatherFetcher: (question) => asked.push(question) && weatherThere,
  });
  const { evaluation } = await answer(calculator, 'humidity in Smallville');
  equal(evaluation, { description: '65%', result: 0.65, type: 'percentage' });
  const forecast = { function: 'humidity', location: 'Smallville', type: 'weather' };
  equal(asked, [
    { location: 'Smallville', type: 'place' },
    {
      ...forecast,
      displayLocation: smallville.name,
      latitude: 38.5,
      longitude: -98.5,
      timeZone: smallville.timeZone,
    },
  ]);
  equal(calculator.externalFetchers('humidity in Smallville').requests, [asked[0], forecast]);
});

test('a calculator can be used while a line waits', async () => {
  let inner;
  let arrive;
  const calculator = make({
    stockFetcher() {
      inner = calculator.calculate('2+3');
      return new Promise((resolve) => (arrive = resolve));
    },
  });
  const waiting = calculator.calculate('$AAPL in USD');
  equal(JSON.parse(inner).evaluation.description, '5');
  calculator.updateRates({ EUR: 0.5 });
  arrive(quote({ price: 5, currency: 'EUR' }));
  equal(JSON.parse(await waiting).evaluation.description, '$10.00');
});

test('failures of fetchers reach the caller', async () => {
  const mine = new RangeError('mine');
  const ask = (stockFetcher, line = '$AAPL') => () => make({ stockFetcher }).calculate(line);
  const fail = () => {
    throw mine;
  };
  equal(thrown(ask(fail)), [null, 'mine']);
  equal(await rejected(ask(fail, '$AAPL - $MSFT')), [null, 'mine']);
  equal(await rejected(ask(() => Promise.reject('reason'))), ['not an Error', 'reason']);
  equal(await rejected(ask(() => null)), [
    'GenericFailure',
    "Unrecognized expression near 'stock quote'",
  ]);
  equal(await rejected(ask(() => ({ status: 'found' }))), [
    'GenericFailure',
    'Invalid stock provider data: missing field `price`',
  ]);
  equal(await rejected(ask(() => NaN)).then(([code]) => code), 'InvalidArg');

  const placeless = make({ placeFetcher: async () => null, weatherFetcher: fail });
  equal(await rejected(() => placeless.calculate('humidity in Smallville')), [
    'GenericFailure',
    'Weather place unavailable',
  ]);
});

test('nothing is fetched unless everything can be', () => {
  const calculator = make({ weatherFetcher: () => equal('asked', 'not asked') });
  const line = 'humidity in Smallville';
  equal(thrown(() => calculator.calculate(line))[0], 'GenericFailure');
  equal(calculator.externalFetchers(line), { requests: [] });
});
