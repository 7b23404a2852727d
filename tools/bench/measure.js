const { performance } = require('node:perf_hooks');

const median = (values) => values.toSorted((a, b) => a - b)[values.length >> 1];

/** The seconds that something takes, unless it measures itself and returns a figure. */
async function figureOf(run) {
  const start = performance.now();
  const own = await run();
  return own ?? (performance.now() - start) / 1000;
}

/** The median of some rounds in turn: what slows the machine down slows both. */
async function compare(own, other, rounds) {
  const figures = [[], []];
  for (let round = 0; round < rounds; round++) {
    figures[0].push(await figureOf(own));
    figures[1].push(await figureOf(other));
  }
  return figures.map(median);
}

/** A line of the table, as `table.js` reads it. */
const report = (what, [own, other], name, unit = 'seconds') =>
  console.log([what, own, other, unit, name].join('\t'));

module.exports = { compare, figureOf, report };
