// Measures the module in Node and prints ratios: only what runs in one process can be compared.
const { readdirSync, readFileSync } = require('node:fs');
const { performance } = require('node:perf_hooks');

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

const median = (values) => values.toSorted((a, b) => a - b)[values.length >> 1];

/** Microseconds of one call, from rounds of about a millisecond each. */
function sample(run) {
  const start = performance.now();
  let calls = 0;
  do run();
  while (++calls < 4 || performance.now() - start < 1);
  return ((performance.now() - start) / calls) * 1000;
}
/** The same for several functions in turn: what slows the machine down slows all of them. */
function compare(runs, rounds = 25) {
  const times = runs.map(() => []);
  for (let i = 0; i < rounds; i++) runs.forEach((run, at) => times[at].push(sample(run)));
  return times.map(median);
}

/** The least time of one call of each, in turn: whatever else the machine does only adds to it. */
function least(runs, rounds) {
  const times = runs.map(() => Infinity);
  for (let i = 0; i < rounds; i++) {
    runs.forEach((run, at) => {
      const start = performance.now();
      run();
      times[at] = Math.min(times[at], (performance.now() - start) * 1000);
    });
  }
  return times;
}

const print = (columns, widths) =>
  console.log(columns.map((text, i) => (i ? String(text).padStart(widths[i]) : text.padEnd(widths[0]))).join(' '));
const us = (time) => `${time.toFixed(1)} us`;
const ratio = (value) => `${value.toFixed(2)}x`;

function load(start) {
  gc();
  const memory = process.memoryUsage().rss;
  const began = performance.now();
  const evaluate = start();
  evaluate('12 km to miles');
  return { evaluate, time: performance.now() - began, memory: process.memoryUsage().rss - memory };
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

console.log('Loading, up to the first answer, beside mathjs');
print(['  time', `${own.time.toFixed(1)} ms`, `${other.time.toFixed(1)} ms`, ratio(own.time / other.time)], [46, 10, 10, 8]);
const megabytes = (bytes) => `${(bytes / 2 ** 20).toFixed(1)} MB`;
print(['  memory', megabytes(own.memory), megabytes(other.memory), ratio(own.memory / other.memory)], [46, 10, 10, 8]);

console.log('\nLines that mathjs reads too');
const ratios = SHARED_LINES.map((line) => {
  const [mine, theirs] = compare([() => own.evaluate(line), () => other.evaluate(line)]);
  print([`  ${line}`, us(mine), us(theirs), ratio(mine / theirs)], [46, 10, 10, 8]);
  return mine / theirs;
});
print(['  median', '', '', ratio(median(ratios))], [46, 10, 10, 8]);
print(['  slowest', '', '', ratio(Math.max(...ratios))], [46, 10, 10, 8]);

const measure = '12 km to miles';
console.log(`\nOther lines, and the slowest beginning of each, beside "${measure}"`);
const against = (line, rounds) => {
  const [time, unit] = compare([() => answer(line), () => answer(measure)], rounds);
  return time / unit;
};
for (const line of OWN_LINES) {
  const beginnings = Array.from({ length: line.length - 1 }, (_, i) => line.slice(0, i + 1));
  const slowest = beginnings.map((text) => [against(text, 3), text]).sort((a, b) => b[0] - a[0])[0];
  print([`  ${line}`, ratio(against(line)), ratio(slowest[0]), ` "${slowest[1]}"`], [46, 8, 8, 0]);
}

console.log('\nWords repeated to 10,000 characters: time for a character beside a line of 1,000. Not counted:');
console.log('what Node takes for a text as long as the answer');
const growth = (word, rounds) => {
  const lines = [1000, 10000].map((length) => `${word} `.repeat(length / (word.length + 1)));
  const texts = lines.map((line) => Buffer.alloc(answer(line).length));
  const answers = least(lines.map((line) => () => answer(line)), rounds);
  const bare = least(texts.map((text) => () => text.latin1Slice()), rounds);
  const [short, long] = answers.map((time, i) => time - bare[i]);
  return { word, long, factor: long / short / 10 };
};
const steepest = (rows, count) => rows.sort((a, b) => b.factor - a.factor).slice(0, count);
const suspects = steepest([...WORDS].map((word) => growth(word, 4)), 30);
for (const { word, long, factor } of steepest(suspects.map(({ word }) => growth(word, 100)), 10)) {
  print([`  ${word}`, us(long), ratio(factor)], [46, 12, 8]);
}
