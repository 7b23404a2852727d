// Prints what a bench writes: its title, then a line for each measure with tabs between what was
// measured, this program's figure, the other's, their unit, and what the other is.
const { createInterface } = require('node:readline');

const UNITS = {
  seconds: [[1, 's'], [1e-3, 'ms'], [1e-6, 'us'], [1e-9, 'ns']],
  bytes: [[2 ** 20, 'MB'], [1, 'bytes']],
};

/** Both in the same unit: they are to be compared. */
function show(figures, unit) {
  const least = Math.min(...figures);
  const [size, name] = UNITS[unit].find(([size]) => least >= size) ?? UNITS[unit].at(-1);
  return figures.map((figure) => `${(figure / size).toFixed(figure < 100 * size ? 1 : 0)} ${name}`);
}

const print = (what, own, other, ratio, name) =>
  console.log(`  ${what.padEnd(50)}${own.padStart(11)}${other.padStart(11)}${ratio.padStart(8)}  ${name}`);

createInterface({ input: process.stdin }).on('line', (line) => {
  const [what, own, other, unit, name] = line.split('\t');
  if (!own) {
    console.log(`\n${line}`);
    return print('', process.argv[2], 'other', 'ratio', 'the other is');
  }
  print(what, ...show([Number(own), Number(other)], unit), (own / other).toFixed(2), name);
});
