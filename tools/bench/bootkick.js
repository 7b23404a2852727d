const { execFileSync, spawn } = require('node:child_process');
const { once } = require('node:events');
const { closeSync, copyFileSync, mkdirSync, openSync, writeFileSync } = require('node:fs');
const { compare, report } = require('./measure.js');

const machine = process.env.KESTRIX_MACHINE;
const folder = `${machine}/ProgramFiles/WindowsApps/App_1.0.0.0_x64__0123456789abc/Kestrix`;
const program = `${folder}/Kestrix.exe`;
const entry = `${machine}/launcher.desktop`;
const news = `${machine}/news`;
const bootkick = `${machine}/bootkick`; // its log stands beside it

/** Seconds until the program runs and says so: who opens the pipe waits for the other end. */
const start = (command, ...args) => async () => {
  const began = performance.now();
  const starter = spawn(command, args, { stdio: 'ignore' });
  closeSync(openSync(news));
  const time = (performance.now() - began) / 1000;
  await once(starter, 'exit');
  return time;
};

async function main() {
  mkdirSync(folder, { recursive: true });
  copyFileSync(`${__dirname}/../../dist/bootkick`, bootkick);
  writeFileSync(program, `#!/bin/sh\n: >${news}\n`, { mode: 0o700 });
  writeFileSync(entry, `[Desktop Entry]\nType=Application\nName=Launcher\nExec=${program}\n`);
  execFileSync('mkfifo', [news]);

  console.log('bootkick: starting the launcher');
  const own = start(bootkick, 'App_0123456789abc!App');
  report('a program, until it runs', await compare(own, start('gio', 'launch', entry), 101), 'gio launch');
}

main();
