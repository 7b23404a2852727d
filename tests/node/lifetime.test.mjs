// What stays in memory, and what other threads may do.
import { deepStrictEqual as equal, ok } from 'node:assert';
import { test } from 'node:test';
import { Worker } from 'node:worker_threads';

import { answer, collected, make, modulePath, numbrain, quote, thrown } from './helpers.mjs';

test('a collected calculator lets go of its fetchers', async () => {
  const makeFetcher = () => () => quote();
  const used = (fetcher) => {
    make({ stockFetcher: fetcher }).calculate('1+1');
    return new WeakRef(fetcher);
  };
  const refused = (fetcher) => {
    thrown(() => make({ stockFetcher: fetcher, localeProfile: {} }));
    return new WeakRef(fetcher);
  };
  const references = [used(makeFetcher()), refused(makeFetcher())];
  ok(await collected(() => references.every((reference) => !reference.deref())));
});

test('a waiting line outlives its calculator', async () => {
  let arrive;
  const fetcher = () => new Promise((resolve) => (arrive = resolve));
  const [waiting, calculator] = (() => {
    const made = make({ stockFetcher: fetcher });
    return [made.calculate('$AAPL'), new WeakRef(made)];
  })();
  ok(await collected(() => !calculator.deref()));
  arrive(quote());
  equal(JSON.parse(await waiting).evaluation.description, '$12.50');
});

const keepsFreedMemory = process.env.LD_PRELOAD && 'the sanitizer keeps freed memory';
test('calculators leave no memory behind', { skip: keepsFreedMemory }, async () => {
  const makeMany = async () => {
    for (let i = 0; i < 5000; i++) make({ rates: { EUR: 0.5 } });
    for (let turn = 0; turn < 3; turn++) {
      gc();
      await new Promise(setImmediate);
    }
    return process.memoryUsage.rss();
  };
  const before = await makeMany();
  const grown = (await makeMany()) - before;
  ok(grown < 10e6, `grown by ${grown} bytes`);
});

test('a worker thread can load the module and end', async () => {
  const calculator = make();
  numbrain.setSystemTimeZone('Asia/Tokyo');
  const code = `const { Calculator, setSystemTimeZone } = require(${JSON.stringify(modulePath)});
    setSystemTimeZone('Asia/Kolkata');
    new Calculator({ locale: 'en-US', stockFetcher: () => process.exit(3) }).calculate('$AAPL');`;
  const worker = new Worker(code, { eval: true });
  equal(await new Promise((resolve) => worker.on('exit', resolve)), 3);
  const { date } = (await answer(calculator, '09:30')).evaluation.result;
  equal(date.slice(10), 'T04:00:00.000Z');
});
