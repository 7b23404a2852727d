// What the tests of children and terminals share.
import { mkdirSync, mkdtempSync, readFileSync, readdirSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { connect } from 'node:net';
import { text } from 'node:stream/consumers';

/** The built module; CTest says which build's. */
export const proctool = createRequire(import.meta.url)(
  process.env.PROCTOOL ?? new URL('../../dist/proctool.node', import.meta.url).pathname,
);

/** Holds the sockets of the pipes. Worker threads share their parent's. */
if (!process.env.KESTRIX_MACHINE) {
  const folder = (process.env.KESTRIX_MACHINE = mkdtempSync('/tmp/kestrix-'));
  mkdirSync(`${folder}/pipes`);
  process.on('exit', () => rmSync(folder, { recursive: true }));
}

const PATH = '/usr/bin:/bin';
export const options = (command, args = [], more = {}) => ({
  command,
  args,
  cwd: '/',
  env: { PATH },
  windowsVerbatimArguments: false,
  ...more,
});
export const shell = (script, more) => options('/bin/sh', ['-c', script], more);

export const pipeFile = (path) =>
  `${process.env.KESTRIX_MACHINE}/pipes/${path.slice('\\\\.\\pipe\\'.length)}`;
export const open = (path) =>
  new Promise((resolve, reject) => {
    const socket = connect(pipeFile(path), () => resolve(socket)).on('error', reject);
  });

/** A child that is ready to be started, with the host's ends of its pipes. */
export async function prepare(what) {
  const handle = proctool.createProcessContext(what);
  const [input, output, errors] = await Promise.all(handle.pipePaths.map(open));
  return { handle, input, output, errors };
}

/** Runs a child to its end. */
export async function run(what, input = '') {
  const child = await prepare(what);
  const exit = new Promise((resolve, reject) => {
    proctool.startProcess(child.handle, (...event) => resolve(event)).catch(reject);
  });
  child.input.end(input);
  const [stdout, stderr, event] = await Promise.all([text(child.output), text(child.errors), exit]);
  proctool.destroyProcessContext(child.handle);
  return { stdout, stderr, exit: event };
}

export const sleep = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
/** Waits until the condition holds, with a collection of garbage before each look. */
export async function until(condition) {
  for (let i = 0; i < 400 && !condition(); i++) {
    gc();
    await sleep(10);
  }
  return condition();
}

/** State and parent of a process; nothing when it has gone. */
function statusOf(pid) {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ').at(-1).split(' ');
  } catch {
    return [];
  }
}
export const isRunning = (pid) => !['Z', undefined].includes(statusOf(pid)[0]);
/** What this process has of the system: descriptors, threads, children of any state, and pipes. */
export const held = () => ({
  descriptors: readdirSync('/proc/self/fd').length,
  threads: readdirSync('/proc/self/task').length,
  children: readdirSync('/proc').filter((pid) => statusOf(pid)[1] === `${process.pid}`).length,
  pipes: readdirSync(`${process.env.KESTRIX_MACHINE}/pipes`).length,
});
/** Waits until this process has no more than before. */
export const letGo = (before) =>
  until(() => Object.entries(held()).every(([what, count]) => count <= before[what]));
