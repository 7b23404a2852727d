// Measures the module in Node, each pair in turn: what slows the machine down slows both.
const { execFileSync, spawn } = require('node:child_process');
const { mkdtempSync, rmSync } = require('node:fs');
const { connect } = require('node:net');
const { performance } = require('node:perf_hooks');

const proctool = require('../../dist/proctool.node');

const machine = mkdtempSync('/tmp/kestrix-');
process.env.KESTRIX_MACHINE = machine;
process.on('exit', () => rmSync(machine, { recursive: true }));

const EMPTY = { cwd: '/', env: {} };
const PROGRAM = '/bin/true';
const MEGABYTES = 32;
const OUTPUT = ['/usr/bin/head', '-c', `${MEGABYTES * 1e6}`, '/dev/zero'];

/** Milliseconds from the preparation of a child to the news of its end. */
async function ownChild() {
  const start = performance.now();
  const options = { command: PROGRAM, args: [], windowsVerbatimArguments: false, ...EMPTY };
  const handle = proctool.createProcessContext(options);
  const pipes = handle.pipePaths.map((path) =>
    connect(path.replace('\\\\.\\pipe', `${machine}/pipes`).replace('\\', '/')),
  );
  await Promise.all(pipes.map((pipe) => new Promise((resolve) => pipe.on('connect', resolve))));
  await new Promise((resolve) => proctool.startProcess(handle, resolve));
  const time = performance.now() - start;
  proctool.destroyProcessContext(handle);
  for (const pipe of pipes) pipe.destroy();
  return time;
}
async function nodeChild() {
  const start = performance.now();
  await new Promise((resolve) => spawn(PROGRAM, [], EMPTY).on('exit', resolve));
  return performance.now() - start;
}

/** Milliseconds until all output of a program has come out of its terminal. */
async function ownTerminal() {
  const start = performance.now();
  const [command, ...args] = OUTPUT;
  const working = setInterval(() => {}, 1000); // a terminal alone doesn't keep Node running
  await new Promise((resolve) => {
    const terminal = proctool.openPty({ command, args, cols: 80, rows: 24, ...EMPTY }, (data) =>
      data ? terminal.ack(data.length) : resolve(),
    );
  });
  clearInterval(working);
  return performance.now() - start;
}
const bareLoop = () =>
  Number(execFileSync('build/release/packages/proctool/bench_proctool', OUTPUT));

async function compare(own, other, rounds) {
  const times = [[], []];
  for (let round = 0; round < rounds; round++) {
    times[0].push(await own());
    times[1].push(await other());
  }
  return times.map((list) => list.sort((a, b) => a - b)[list.length >> 1]);
}

const print = (label, columns) =>
  console.log(label.padEnd(46), ...columns.map((text) => text.padStart(10)));

async function main() {
  const [child, nodes] = await compare(ownChild, nodeChild, 300);
  print("From start to exit, beside Node's spawn", [
    `${child.toFixed(2)} ms`,
    `${nodes.toFixed(2)} ms`,
    `${(child / nodes).toFixed(2)}x`,
  ]);
  const speeds = (await compare(ownTerminal, bareLoop, 15)).map(
    (time) => (MEGABYTES / time) * 1000,
  );
  print('Output of a terminal, beside a bare read loop', [
    ...speeds.map((speed) => `${speed.toFixed(0)} MB/s`),
    `${(speeds[0] / speeds[1]).toFixed(2)}x`,
  ]);
}
main();
