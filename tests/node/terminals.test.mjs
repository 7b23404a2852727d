// Terminals, as a person uses them.
import { deepStrictEqual as equal, ok } from 'node:assert';
import { execFileSync } from 'node:child_process';
import { closeSync, openSync, readFileSync } from 'node:fs';
import { after, test } from 'node:test';

import { thrown } from './helpers.mjs';
import { held, isRunning, letGo, options, proctool, shell, sleep, until } from './proctool.mjs';

const working = setInterval(() => {}, 1000); // terminals alone don't keep Node running
after(() => clearInterval(working));

/** Opens a terminal and keeps what comes out of it. */
function open(what, { cols = 80, rows = 24, acknowledge = true } = {}) {
  const terminal = { output: '', events: [], times: [] };
  let tellExit;
  terminal.exit = new Promise((resolve) => (tellExit = resolve));
  terminal.pty = proctool.openPty({ ...what, cols, rows }, (data, exitCode) => {
    terminal.events.push([data && data.toString(), exitCode]);
    terminal.times.push(performance.now());
    terminal.output += data ?? '';
    if (data && acknowledge) terminal.pty.ack(data.length);
    if (!data) tellExit(exitCode);
  });
  terminal.type = (text) => terminal.pty.write(Buffer.from(text));
  terminal.shows = (text) => until(() => terminal.output.includes(text));
  return terminal;
}

test('output comes before the exit code', async () => {
  const terminal = open(shell('printf hi; exit 3', { env: {} }));
  equal(await terminal.exit, 3);
  equal(terminal.events, [
    ['hi', null],
    [null, 3],
  ]);
});

test('the exit code waits 300 ms for what others still write', async () => {
  const terminal = open(shell("trap '' HUP; (sleep 2; printf late) & printf now; exit 3"));
  const start = performance.now();
  await terminal.exit;
  const waited = terminal.times.at(-1) - start;
  ok(waited > 290, `${waited} ms`);
  ok(await terminal.shows('late'));
  equal(terminal.events, [
    ['now', null],
    [null, 3],
    ['late', null],
  ]);
});

test('a person types, corrects, resizes and interrupts', async () => {
  const small = open(options('stty', ['size']), { cols: 0, rows: 0 });
  await small.exit;
  equal(small.output, '1 1\r\n');

  const terminal = open(
    shell('trap "stty size" WINCH; while true; do read line && echo "<$line>"; done'),
  );
  terminal.type('aéé\x7fb\r');
  ok(await terminal.shows('<aéb>'));
  terminal.pty.resize(100, 30);
  ok(await terminal.shows('30 100'));
  terminal.type('\x03');
  equal(await terminal.exit, 130);
  ok(
    await until(
      () => thrown(() => terminal.type('x'))[1] === 'The terminal no longer accepts input',
    ),
  );
});

test('a command finds its folder and its program', async () => {
  const output = async (what) => {
    const terminal = open(what);
    await terminal.exit;
    return terminal.output;
  };
  const env = { PATH: '/bin', USERPROFILE: '/none', HOME: '/usr' };
  equal(await output(options('pwd', [], { cwd: '/no/such/folder', env })), '/usr\r\n');

  // A name without a folder never means what lies in the host's own.
  const own = process.cwd();
  process.chdir('/bin');
  equal(await output(options('./echo', ['here'], { env: {} })), 'here\r\n');
  for (const env of [{}, { PATH: '/usr' }, { PATH: ':' }]) {
    equal(
      thrown(() => open(options('echo', [], { env }))),
      ['GenericFailure', "Could not start the terminal's command: program not found"],
    );
  }
  process.chdir(own);
});

test('no byte is lost when neither side reads at once', async () => {
  const total = 8 << 20;
  const script = `stty raw; awk 'BEGIN { for (i = 0; i < ${total / 8}; i++) printf "%07d ", i }'`;
  const terminal = open(shell(script), { acknowledge: false });
  ok(await until(() => terminal.output.length > 1 << 20));
  await sleep(100);
  const received = terminal.output.length;
  ok(received <= 1114112, `${received} bytes`);
  let acknowledged = 0;
  while (terminal.events.at(-1)[0] !== null) {
    terminal.pty.ack(terminal.output.length - acknowledged);
    acknowledged = terminal.output.length;
    await sleep(1);
  }
  equal(terminal.output.length, total);
  ok(terminal.output.match(/.{8}/g).every((text, at) => Number(text) === at));

  // The other way: the program begins to read long after everything was typed.
  const typed = 1 << 20;
  const reader = open(
    shell(`stty raw -echo; echo ready; sleep 0.2; head -c ${typed} | tail -c 5`),
  );
  ok(await reader.shows('ready'));
  reader.type('');
  reader.type(Buffer.alloc(typed - 5, 'some text '));
  reader.type('<end>');
  await reader.exit;
  ok(reader.output.endsWith('<end>'), reader.output);
});

test('a command may send its output elsewhere and come back', async () => {
  const terminal = open(
    shell('exec </dev/null >/dev/null 2>&1; sleep 0.1; echo back >/dev/tty; exit 5'),
  );
  equal(await terminal.exit, 5);
  equal(terminal.output, 'back\r\n');
});

test('programs in a closed terminal can save what they must', async () => {
  const file = `${process.env.KESTRIX_MACHINE}/saved`;
  const work = 'echo ready; sleep 100';
  const tidy = open(shell(`trap 'echo all >${file}; exit' HUP; ${work}`));
  const stubborn = open(shell(`trap '' HUP; ${work}`));
  for (const terminal of [tidy, stubborn]) {
    ok(await terminal.shows('ready'));
    terminal.pty.close();
    equal(await terminal.exit, 1);
  }
  equal(readFileSync(file, 'utf8'), 'all\n');
});

test('a closed terminal is quiet', async () => {
  const before = held();
  const terminal = open(options('yes'), { acknowledge: false });
  ok(await until(() => terminal.output.length > 1 << 20));
  terminal.pty.close();
  terminal.pty.close();
  equal(await terminal.exit, 1);
  equal(terminal.events.filter(([data]) => data === null), [[null, 1]]);
  const closed = ['GenericFailure', 'The terminal is closed'];
  equal(thrown(() => terminal.type('x')), closed);
  equal(thrown(() => terminal.pty.resize(1, 1)), closed);
  ok(terminal.pty.pid > 0);
  equal(terminal.pty.ack(5), undefined);
  ok(await letGo(before), JSON.stringify([before, held()]));
});

test('nothing is kept for a command that has ended', async () => {
  const before = held();
  const terminals = Array.from({ length: 20 }, () => open(options('true')));
  await Promise.all(terminals.map(({ exit }) => exit));
  ok(await letGo(before), JSON.stringify([before, held()]));
  terminals[0].pty.resize(100, 30);
  terminals[0].pty.ack(1);
  terminals[0].pty.close();

  // Neither when it has left another program in the terminal, which the host then closes.
  const left = open(shell("trap '' HUP; sleep 1 & exit"));
  await left.exit;
  left.pty.close();
  ok(await letGo(before), JSON.stringify([before, held()]));
});

test('a terminal ends with the object that the host forgot', async () => {
  const pid = (() =>
    proctool.openPty({ ...options('sleep', ['100']), cols: 80, rows: 24 }, () => {}).pid)();
  ok(isRunning(pid));
  ok(await until(() => !isRunning(pid)));
});

// The sanitizers, which are preloaded, need descriptors of their own.
const skip = 'LD_PRELOAD' in process.env;
test('a host without descriptors is told so, and nothing is left', { skip }, async () => {
  execFileSync('prlimit', ['--pid', process.pid, '--nofile=100:']);
  const before = held();
  const openWith = async (free) => {
    const taken = [];
    try {
      while (true) taken.push(openSync('/dev/null'));
    } catch {
      taken.splice(0, free).forEach(closeSync);
    }
    try {
      return await open(options('true')).exit;
    } catch ({ message }) {
      return message.split(':')[0];
    } finally {
      taken.forEach(closeSync);
    }
  };
  equal(await openWith(1), 'Could not open a terminal');
  equal(await openWith(2), "Could not start the terminal's command");
  equal(await openWith(5), "Could not start the terminal's command");
  equal(await openWith(6), 0);
  ok(await letGo(before), JSON.stringify([before, held()]));
});
