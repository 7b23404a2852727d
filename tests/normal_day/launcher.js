// What the launcher does on a normal day. It is `Kestrix.exe`, here Node, in an installed package;
// its modules and programs stand beside it.
const { deepStrictEqual: equal, ok } = require('node:assert');
const { spawn } = require('node:child_process');
const fs = require('node:fs');
const { basename, dirname } = require('node:path');
const { StringDecoder } = require('node:string_decoder');

const { Docminer } = require('../../tools/docminer.js');

const program = (name) => `${dirname(process.execPath)}/${name}`;
const { Calculator } = require(program('numbrain.node'));
const { openPty } = require(program('proctool.node'));
const helpers = require(process.env.LAUNCHER_MODULE);

const machine = process.env.KESTRIX_MACHINE;
const packageName = basename(dirname(dirname(process.execPath)));

/** What a command prints in a terminal. */
function outputOf(command, ...args) {
  const open = setInterval(() => {}, 1000); // a terminal alone doesn't keep Node running
  const decoder = new StringDecoder(); // a piece may end inside a character
  let output = '';
  return new Promise((resolve) => {
    const options = { command, args, cwd: machine, env: { PATH: '/bin' }, cols: 80, rows: 24 };
    const terminal = openPty(options, (data, exitCode) => {
      if (data) {
        output += decoder.write(data);
        terminal.ack(data.length);
      } else {
        clearInterval(open);
        resolve(`${output}exit code ${exitCode}`);
      }
    });
  });
}

function writeToDisk(bytes) {
  const name = `/var/tmp/kestrix-${process.pid}`;
  const file = fs.openSync(name, 'wx');
  fs.unlinkSync(name);
  fs.writeFileSync(file, Buffer.alloc(bytes));
  fs.fsyncSync(file);
  fs.closeSync(file);
}

async function day() {
  const answer = new Calculator({ locale: 'en-US' }).calculate('5 km in miles');
  equal(JSON.parse(answer).evaluation.description, '3.1068559612 mi');

  equal(await outputOf('echo', 'hello'), 'hello\r\nexit code 0');

  const paths = helpers.findFiles('C:\\documents\\');
  equal(paths.sort(), ['\\\\.\\C:\\documents\\letter.docx', '\\\\.\\C:\\documents\\scan.jpg']);

  const docminer = await Docminer.start(program('Kestrix.Docminer.exe'));
  const documents = `${machine}/drives/C/documents`;
  ok((await docminer.text(`${documents}/letter.docx`)).includes('five apple trees'));
  ok((await docminer.text(`${documents}/scan.jpg`)).includes('forty apple trees'));
  await docminer.stop();

  equal([helpers.toggleCamera(), helpers.toggleCamera()], [true, false]);

  helpers.watchDisks();
  writeToDisk(1_000_000);
  ok(helpers.bytesWritten() >= 1_000_000);

  const trace = fs.mkdtempSync(`${machine}/trace-`);
  helpers.saveTrace(trace);
  equal(fs.readdirSync(`${trace}/${'0'.repeat(32)}`), ['javascript.etl.zst', 'kernel.etl.zst']);

  // Only who may administer the machine gets one.
  if (process.getuid() === 0) process.kill(helpers.startKeyPresser());
}

/** Ends so that the package can be replaced; bootkick then starts the new launcher. */
function restartAfterUpdate(application) {
  const args = ['--wait-for-package-update', packageName, process.pid, application, process.argv[1]];
  spawn(`${machine}/Kestrix.Bootkick.exe`, args, { detached: true, stdio: 'ignore' }).unref();
}

day()
  .then(
    () => 'well',
    (error) => error.stack,
  )
  .then((outcome) => {
    if (process.argv[2]) restartAfterUpdate(process.argv[2]);
    fs.writeFileSync(`${machine}/${packageName}.txt`, outcome);
  });
