// Brings the packages of the lockfile. Plain JavaScript without packages: it runs on whatever Node.js the machine has.
import { spawn } from 'node:child_process';
import { copyFileSync, existsSync, readFileSync, rmSync } from 'node:fs';

const lockfile = 'package-lock.json';
const installedLockfile = 'node_modules/.installed-package-lock.json';

const isInstalled =
  existsSync(installedLockfile) && readFileSync(installedLockfile, 'utf8') === readFileSync(lockfile, 'utf8');

if (!isInstalled) {
  process.stdout.write('Installing packages (one to three minutes) ');
  const progress = setInterval(() => process.stdout.write('.'), 3_000);
  rmSync(installedLockfile, { force: true });
  const failure = await installPackages();
  clearInterval(progress);
  console.log();
  if (failure !== null) {
    console.error(explain(failure));
    process.exit(1);
  }
  copyFileSync(lockfile, installedLockfile);
}

/** Answers what npm has printed when it failed, else null. */
function installPackages() {
  const onWindows = process.platform === 'win32';
  const npm = spawn('npm', ['ci', '--loglevel=error'], {
    stdio: ['ignore', 'ignore', 'pipe'],
    shell: onWindows,
    detached: !onWindows, // a process group of its own, which can be ended as a whole
  });

  // npm goes on after Ctrl-C, and would then delete the packages of the next try.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.once(signal, () => {
      if (onWindows) npm.kill();
      else process.kill(-npm.pid, 'SIGKILL');
      console.error('\nThe installation was stopped: start again to finish it.');
      process.exit(1);
    });
  }

  return new Promise((done) => {
    let output = '';
    npm.stderr.setEncoding('utf8').on('data', (text) => {
      output += text;
    });
    npm.once('error', (error) => done(String(error)));
    npm.once('close', (code) => done(code === 0 ? null : output));
  });
}

function explain(output) {
  if (/ENOSPC/.test(output)) return 'The disk is full: free about 2 GB, then start again.';
  if (/ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ENETUNREACH/.test(output)) {
    return 'The package registry does not answer: check the network connection, then start again.';
  }
  return `${output.trim()}\nThe packages could not be installed: see the lines above, then start again.`;
}
