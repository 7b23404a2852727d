// Children with three pipes, as the host starts them.
import { deepStrictEqual as equal, ok } from 'node:assert';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { test } from 'node:test';
import { Worker } from 'node:worker_threads';

import { rejected, thrown } from './helpers.mjs';
import {
  held,
  isRunning,
  letGo,
  open,
  options,
  pipeFile,
  prepare,
  proctool,
  run,
  shell,
  sleep,
  until,
} from './proctool.mjs';

const { createProcessContext, destroyProcessContext, startProcess, stopProcess } = proctool;
const failure = (message) => ['GenericFailure', message];
const nothing = () => {};

test('a child has its pipes, its exit code and nothing of the host', async () => {
  const script = 'cat; printf out; printf err >&2; exit 3';
  equal(await run(shell(script), 'in'), { stdout: 'inout', stderr: 'err', exit: [null, 3] });
  const { stdout } = await run(options('env', [], { env: { ONLY: 'x y', Q: '"' } }));
  equal(stdout.split('\n').sort(), ['', 'ONLY=x y', 'Q="']);
  equal((await run(shell('pwd; ls /proc/$$/fd', { cwd: '/usr' }))).stdout, '/usr\n0\n1\n2\n');
  equal((await run(shell('kill -9 $$'))).exit, [null, 137]);
});

test('a child reads back the arguments that it was given', async () => {
  const read = async (args, more) => {
    const script = 'for a; do printf "%s|" "$a"; done';
    return (await run(options('sh', ['-c', script, ...args], more))).stdout;
  };
  const awkward = [
    '',
    'a b',
    'c"d',
    'e\\',
    'f g\\',
    'h\\"i',
    'j\\\\k',
    'tab\there',
    'two\nlines',
    'é$*',
  ];
  equal(await read(['sh', ...awkward]), awkward.map((text) => `${text}|`).join(''));
  const verbatim = options('printf', ['"%s|"', 'a', 'b c'], { windowsVerbatimArguments: true });
  equal((await run(verbatim)).stdout, 'a|b|c|');
});

test('options are refused by name, and before anything is made', () => {
  const all = { ...options('x'), cols: 80, rows: 24 };
  const context = (more) => thrown(() => createProcessContext({ ...all, ...more }));
  for (const field of ['command', 'args', 'cwd', 'env', 'windowsVerbatimArguments']) {
    equal(context({ [field]: undefined }), ['InvalidArg', `Missing field \`${field}\``]);
  }
  equal(context({ cwd: undefined, env: 7 }), ['InvalidArg', 'Missing field `cwd`']);
  const field = (more) => context(more)[1].split(' on ').at(-1);
  equal(field({ cwd: null }), 'ProcessOptions.cwd');
  equal(field({ args: [1] }), 'ProcessOptions.args');
  equal(field({ env: { A: 1 } }), 'ProcessOptions.env');
  equal(field({ env: { A: null } }), 'ProcessOptions.env');
  createProcessContext({ ...all, env: { A: undefined } });
  const tooHigh = ['InvalidArg', 'Failed to convert u32 to u16 on PtyOptions.rows'];
  equal(thrown(() => proctool.openPty({ ...all, rows: 70000 }, nothing)), tooHigh);
});

test('only handles are taken for handles', () => {
  const { ProcessHandle, adoptChildProcesses, requestUserInitiatedThreadPriority } = proctool;
  const terminal = proctool.openPty({ ...options('true'), cols: 80, rows: 24 }, nothing);
  equal(
    thrown(() => new ProcessHandle()),
    failure('Class contains no `constructor`, can not new it!'),
  );
  equal(
    thrown(() => stopProcess(terminal)),
    ['InvalidArg', 'Value is not an instance of class `ProcessHandle`'],
  );
  equal(thrown(() => stopProcess({}))[1], 'Failed to recover `ProcessHandle` type from napi value');
  equal(thrown(() => adoptChildProcesses('x')), ['ArrayExpected', 'Failed to get Array length']);
  equal(adoptChildProcesses([1, 2, 3]), undefined);
  equal(requestUserInitiatedThreadPriority(1, 2), false);
});

test('a child is started once, or stopped before', async () => {
  const used = failure('Process launch already started or cancelled');
  const stopped = createProcessContext(options('true'));
  equal(stopProcess(stopped), true);
  equal(thrown(() => startProcess(stopped, nothing)), used);
  equal([destroyProcessContext(stopped), destroyProcessContext(stopped)], [undefined, undefined]);
  equal([stopProcess(stopped), stopped.pipePaths.length], [true, 3]);

  const { handle } = await prepare(shell('exit 5'));
  equal(thrown(() => startProcess(handle))[0], 'InvalidArg');
  let told;
  const exit = new Promise((resolve) => (told = resolve));
  const started = startProcess(handle, (...event) => told(event));
  for (const end = Date.now() + 50; Date.now() < end; ); // it ends before anybody watches
  const busy = [
    'InvalidArg',
    'The same native value cannot be borrowed mutably while another borrow is active',
  ];
  equal(thrown(() => handle.pipePaths), busy);
  equal(thrown(() => destroyProcessContext(handle)), busy);
  equal(thrown(() => startProcess(handle, nothing)), used);
  ok((await started) > 0);
  equal(await exit, [null, 5]);
  equal([stopProcess(handle), new Set(handle.pipePaths).size], [false, 3]);
  destroyProcessContext(handle);
});

test('a running child is stopped with exit code 1', async () => {
  const { handle } = await prepare(options('sleep', ['100']));
  const exit = new Promise((resolve) =>
    startProcess(handle, (...event) => resolve(event)).then(() => stopProcess(handle)),
  );
  equal(await exit, [null, 1]);
  equal(stopProcess(handle), false);
  destroyProcessContext(handle);
});

test('failed starts say why, and start nothing', async () => {
  const start = async (what) => {
    const { handle } = await prepare(what);
    return rejected(() => startProcess(handle, () => ok(false, 'called')));
  };
  equal(
    await start(options('no-such-program')),
    failure('Could not create process: program not found'),
  );
  equal(
    await start(options('true', [], { cwd: '/no/such/folder' })),
    failure('Could not create process: The directory name is invalid. (os error 267)'),
  );
  equal(
    await start(options('true', ['a\0b'])),
    failure('Could not create process: nul byte found in provided data'),
  );

  const lonely = createProcessContext(options('true'));
  equal(
    await rejected(() => startProcess(lonely, nothing)),
    failure(
      'Process pipe is not connected: ' +
        'Waiting for a process to open the other end of the pipe. (0x80070218)',
    ),
  );
  const left = createProcessContext(options('true'));
  (await open(left.pipePaths[0])).destroy();
  await sleep(10);
  equal(
    await rejected(() => startProcess(left, nothing)),
    failure('Process pipe is not connected: The pipe is being closed. (0x800700E8)'),
  );
});

test('pipes end without an error, whatever is left unread', async () => {
  const closed = (pipe) => once(pipe.resume(), 'close'); // rejects on errors
  const end = async (what, how) => {
    const { handle, ...pipes } = await prepare(what);
    pipes.input.write(Buffer.alloc(5e6)); // more than the system takes at once
    const all = Object.values(pipes).map(closed);
    await how(handle);
    await Promise.all(all);
    destroyProcessContext(handle);
  };
  await end(options('head', ['-c', '1']), (handle) => startProcess(handle, nothing));
  await end(options('no-such-program'), (handle) => rejected(() => startProcess(handle, nothing)));
  await end(options('true'), stopProcess);

  // The end comes as soon as nobody can read any more, and no sooner.
  const { handle, input } = await prepare(shell('exec <&-; exec sleep 100'));
  const inputCloses = closed(input); // perhaps before the start is told
  const pid = await startProcess(handle, nothing);
  await inputCloses;
  ok(isRunning(pid));
  destroyProcessContext(handle);
  const left = await run(shell('exec 3<&0; (sleep 0.1; cat <&3) & exit 3'), 'in');
  equal([left.stdout, left.exit], ['in', [null, 3]]);
});

test('a pipe that another process took first is not used', async () => {
  const handle = createProcessContext(options('true'));
  const file = JSON.stringify(pipeFile(handle.pipePaths[0]));
  const script = `require('net').connect(${file}, () => console.log('connected'))`;
  const stranger = spawn(process.execPath, ['-e', script]);
  await new Promise((resolve) => stranger.stdout.once('data', resolve));
  equal((await rejected(() => open(handle.pipePaths[0])))[0], 'EAGAIN');
  equal(
    await rejected(() => startProcess(handle, nothing)),
    failure('Process pipe connected by a different process'),
  );
  stranger.kill();
});

test('the pipes of a host that was killed go with the next host', async () => {
  const module = JSON.stringify(new URL('proctool.mjs', import.meta.url).href);
  const script = `import(${module}).then(({ proctool, options }) => {
    console.log(JSON.stringify(proctool.createProcessContext(options('true')).pipePaths));
    setInterval(() => {}, 1000);
  })`;
  const pipes = [];
  const isThere = (path) => existsSync(pipeFile(path));
  const live = createProcessContext(options('true'));
  for (let hosts = 0; hosts < 2; hosts++) {
    const host = spawn(process.execPath, ['-e', script]);
    const paths = JSON.parse(await new Promise((resolve) => host.stdout.once('data', resolve)));
    ok(!pipes.some(isThere));
    pipes.push(...paths);
    host.kill('SIGKILL');
    await new Promise((resolve) => host.once('exit', resolve));
    ok(paths.every(isThere));
  }
  for (const path of live.pipePaths) (await open(path)).destroy(); // nobody else has called
});

test('a host that let go of a child hears no more of it', async () => {
  const { handle } = await prepare(options('true'));
  const pid = await startProcess(handle, () => ok(false, 'called'));
  while (isRunning(pid)); // no event is handled meanwhile
  for (const end = Date.now() + 50; Date.now() < end; );
  destroyProcessContext(handle);
  await sleep(50);
});

test('what onExit throws is an uncaught exception', async () => {
  const { handle } = await prepare(options('true'));
  const mine = new Error('mine');
  const caught = new Promise((resolve) => process.setUncaughtExceptionCaptureCallback(resolve));
  await startProcess(handle, () => {
    throw mine;
  });
  equal(await caught, mine);
  process.setUncaughtExceptionCaptureCallback(null);
  destroyProcessContext(handle);
});

test('nothing is left of children that are stopped at any moment', async () => {
  const stop = { before: 0, during: 0, after: 0 };
  const life = async (turn) => {
    const { handle, ...pipes } = await prepare(
      options(turn % 2 ? 'true' : 'sleep', turn % 2 ? [] : ['100']),
    );
    const attempt = async () => {
      if (turn % 4 === 0) stopProcess(handle);
      const started = startProcess(handle, nothing);
      if (turn % 4 === 1) stopProcess(handle);
      if (turn % 4 === 2) setTimeout(stopProcess, turn % 5, handle);
      await started;
    };
    const outcome = await attempt().then(
      () => 'after',
      ({ message }) => (/already/.test(message) ? 'before' : 'during'),
    );
    stop[outcome]++;
    destroyProcessContext(handle);
    for (const pipe of Object.values(pipes)) pipe.destroy();
  };
  const many = (count) => Promise.all(Array.from({ length: count }, (_, turn) => life(turn)));
  await many(8);
  const before = held();
  for (let round = 0; round < 20; round++) await many(16);
  ok(await letGo(before), JSON.stringify([before, held()]));
  ok(
    Object.values(stop).every((count) => count > 20),
    JSON.stringify(stop),
  );
});

test('a child ends with the handle that the host forgot', async () => {
  const pid = await prepare(options('sleep', ['100'])).then(({ handle }) =>
    startProcess(handle, nothing),
  );
  ok(isRunning(pid));
  ok(await until(() => !isRunning(pid)));
});

test('a worker thread ends with children and terminals, also while one is started', async () => {
  const module = JSON.stringify(new URL('proctool.mjs', import.meta.url).href);
  const work = (how) => `import(${module}).then(async ({ proctool, prepare, options }) => {
    const nothing = () => {};
    const [running, other] = await Promise.all([1, 2].map(() => prepare(options('sleep', ['100']))));
    const child = await proctool.startProcess(running.handle, nothing);
    const size = { cols: 80, rows: 24 };
    const quiet = proctool.openPty({ ...options('sleep', ['100']), ...size }, nothing);
    const busy = proctool.openPty({ ...options('yes'), ...size }, (data) => data && busy.ack(data.length));
    require('worker_threads').parentPort.postMessage([child, quiet.pid, busy.pid]);
    ${how};
  })`;
  const ends = ['process.exit()', 'proctool.startProcess(other.handle, nothing); process.exit()'];
  const before = held();
  for (const how of ends) {
    const worker = new Worker(work(how), { eval: true });
    const ended = new Promise((resolve) => worker.on('exit', resolve)); // may follow at once
    const pids = await new Promise((resolve, reject) =>
      worker.on('message', resolve).on('error', reject),
    );
    await ended;
    ok(await until(() => !pids.some(isRunning)));
  }
  ok(await letGo(before), JSON.stringify([before, held()]));
});
