const { readdirSync, readFileSync } = require('node:fs');
const { performance } = require('node:perf_hooks');
const { compare, report } = require('./measure.js');

/** Lines that mathjs reads too. */
const SHARED_LINES = [
  '2+3',
  '0.1 + 0.2',
  '(3 + 4) * 5 / 2',
  '2 ^ 10 - 24',
  'sqrt(16) + 2^10',
  'sin(0.5) * cos(0.5)',
  'abs(-5) + round(3.7)',
  '10 mod 3',
  '5!',
  '1/3*3',
  '12 km to miles',
  '5 cm + 2 inch',
  '3 hours to minutes',
  '10 kg + 500 g',
  '7 feet in cm',
  '1 + 2 * 3 - 4 / 5 + 6 * 7 - 8 / 9 + 10',
];

/** Lines that only this calculator reads. */
const OWN_LINES = [
  '20% off 80 dollars',
  'what % is 20 of 80',
  '$1000 at 5% for 10 years',
  '100 USD in EUR',
  'twenty-one plus 4 thousand',
  '5 ft 3 in in cm',
  'download 1 GB at 10 MB per second',
  '3 weeks after march 21',
  'next friday + 3 weeks',
  'workdays between monday and friday',
  'days until christmas',
  '5pm EST in Tokyo',
  'time in New York',
  'sunrise in Oslo tomorrow',
  'distance from Paris to Berlin',
  'week 53 of 2027',
  '#ff8800 in hsl',
  'mix red and blue',
  'speed of light in km/h',
  'half of 3 cups in ml',
  '3.14159 to 2 decimal places',
  'remainder of 21 divided by 5',
];

const SOURCE = `${__dirname}/../../packages/calculator/core/src`;
/** Every word that the calculator's source names, and others of every kind. */
const WORDS = new Set([
  ...readdirSync(SOURCE, { recursive: true })
    .filter((file) => file.endsWith('.cc') && !file.endsWith('_test.cc'))
    .flatMap((file) => readFileSync(`${SOURCE}/${file}`, 'utf8').match(/(?<=")[a-z][a-z ]*(?=")/g) ?? []),
  ...['1', '1+', '1,', '1,5', '(', ')', '-', '%', '1/2', '½', '5!', '5²', '20%', '12:30', '5pm', '5 march', '3 days', '5 km'],
  ...['m²', 'μA', '°C', 'N-m', 'paris', 'new york', 'est', 'usd', '$', '$5', '$-5', 'euro', '$AAPL', 'BA117'],
  ...['red', '#fff', 'rgb(', 'h2o', 'px', 'and a half', 'high and', 'rain in', 'time in', 'drive to'],
]);

/** Seconds of one call, from calls of about a millisecond. */
function sample(run) {
  const start = performance.now();
  let calls = 0;
  do run();
  while (++calls < 4 || performance.now() - start < 1);
  return (performance.now() - start) / calls / 1000;
}

/** The least time of one call of each, in turn: whatever else the machine does only adds to it. */
function least(runs, rounds) {
  const times = runs.map(() => Infinity);
  for (let i = 0; i < rounds; i++) {
    runs.forEach((run, at) => {
      const start = performance.now();
      run();
      times[at] = Math.min(times[at], (performance.now() - start) / 1000);
    });
  }
  return times;
}

function load(start) {
  gc();
  const memory = process.memoryUsage().rss;
  const began = performance.now();
  const evaluate = start();
  evaluate('12 km to miles');
  return {
    evaluate,
    time: (performance.now() - began) / 1000,
    memory: process.memoryUsage().rss - memory,
  };
}

const own = load(() => {
  const { Calculator } = require('../../dist/numbrain.node');
  const calculator = new Calculator({ locale: 'en-US', rates: { EUR: 0.9, GBP: 0.8 } });
  return (line) => calculator.calculate(line);
});
const other = load(() => require('../../build/bench/node_modules/mathjs').evaluate);
/** Half-typed and nonsensical lines have errors for an answer. */
const answer = (line) => {
  try {
    return own.evaluate(line);
  } catch {
    return '';
  }
};

/** Beside a line of the usual kind. */
async function reportSlowest(lines, kind) {
  const usual = '12 km to miles';
  const times = least(lines.map((line) => () => answer(line)), 20);
  const slowest = lines[times.indexOf(Math.max(...times))];
  const figures = await compare(() => sample(() => answer(slowest)), () => sample(() => answer(usual)), 25);
  report(`${slowest}  (${kind})`, figures, `"${usual}" here`);
}

/** A word repeated to 10,000 characters, and ten times what a tenth of it takes. */
function growth(word, rounds) {
  const lines = [1000, 10000].map((length) => `${word} `.repeat(length / (word.length + 1)));
  // What Node takes for a text as long as the answer doesn't count.
  const texts = lines.map((line) => Buffer.alloc(answer(line).length));
  const answers = least(lines.map((line) => () => answer(line)), rounds);
  const bare = least(texts.map((text) => () => text.latin1Slice()), rounds);
  const [short, long] = answers.map((time, i) => time - bare[i]);
  return { word, figures: [long, short * 10], factor: long / short / 10 };
}
const steepest = (rows, count) => rows.sort((a, b) => b.factor - a.factor).slice(0, count);

async function main() {
  console.log('calculator: answers to lines as people write them');
  report('loading, up to the first answer', [own.time, other.time], 'mathjs');
  report('memory for that', [own.memory, other.memory], 'mathjs', 'bytes');
  for (const line of SHARED_LINES) {
    const runs = [own, other].map(({ evaluate }) => () => sample(() => evaluate(line)));
    report(line, await compare(...runs, 101), 'mathjs');
  }
  await reportSlowest(OWN_LINES, `slowest of ${OWN_LINES.length} others`);
  const beginnings = OWN_LINES.flatMap((line) => Array.from(line, (_, i) => line.slice(0, i + 1)));
  await reportSlowest(beginnings, 'slowest half-typed');
  const suspects = steepest([...WORDS].map((word) => growth(word, 4)), 20);
  for (const { word, figures } of steepest(suspects.map(({ word }) => growth(word, 50)), 3)) {
    report(`${word} ${word} ...  (10,000 characters)`, figures, 'ten times 1,000 characters');
  }
}

main();
