const { spawn } = require('node:child_process');
const { once } = require('node:events');
const { connect } = require('node:net');

const proctool = require('../../dist/proctool.node');
const { compare, figureOf, report } = require('./measure.js');

const EMPTY = { cwd: '/', env: {} };
const PROGRAM = '/bin/true';
const MEGABYTES = 32;
const OUTPUT = ['/usr/bin/head', '-c', `${MEGABYTES * 1e6}`, '/dev/zero'];

/** From the preparation of a child to the news of its end. */
async function ownChild() {
  let handle, pipes;
  const time = await figureOf(async () => {
    const options = { command: PROGRAM, args: [], windowsVerbatimArguments: false, ...EMPTY };
    handle = proctool.createProcessContext(options);
    pipes = handle.pipePaths.map((path) =>
      connect(path.replace('\\\\.\\pipe', `${process.env.KESTRIX_MACHINE}/pipes`).replace('\\', '/')),
    );
    await Promise.all(pipes.map((pipe) => once(pipe, 'connect')));
    await new Promise((resolve) => proctool.startProcess(handle, resolve));
  });
  proctool.destroyProcessContext(handle);
  for (const pipe of pipes) pipe.destroy();
  return time;
}
async function nodeChild() {
  await once(spawn(PROGRAM, [], EMPTY), 'exit');
}

/** Until all output of a program has come out of its terminal. */
async function ownTerminal() {
  const [command, ...args] = OUTPUT;
  const working = setInterval(() => {}, 1000); // a terminal alone doesn't keep Node running
  await new Promise((resolve) => {
    const terminal = proctool.openPty({ command, args, cols: 80, rows: 24, ...EMPTY }, (data) =>
      data ? terminal.ack(data.length) : resolve(),
    );
  });
  clearInterval(working);
}
/** Started once: Node forks for each program, and then copies every page of its own that it writes. */
const reader = spawn('build/release/tools/bench/bench_proctool', OUTPUT);
async function bareLoop() {
  reader.stdin.write('\n');
  const [seconds] = await once(reader.stdout, 'data');
  return Number(seconds);
}

async function main() {
  console.log("proctool: running people's commands");
  report('a program, from start to exit', await compare(ownChild, nodeChild, 101), "Node's spawn");
  const output = `${MEGABYTES} MB of output from a terminal`;
  report(output, await compare(ownTerminal, bareLoop, 7), 'a bare loop that reads');
  reader.stdin.end();
}

main();
