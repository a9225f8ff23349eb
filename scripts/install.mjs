// Installs the packages of the lockfile, Node.js among them. Plain JavaScript without packages, because until then only
// the machine's own Node.js is there, which may be too old for TypeScript.
import { spawn } from 'node:child_process';
import { copyFileSync, existsSync, readFileSync, rmSync, statfsSync } from 'node:fs';

const lockfile = 'package-lock.json';
const installedLockfile = 'node_modules/.installed-package-lock.json';
const NEEDED_BYTES = 1.6e9;
const NO_ANSWER = /ENOTFOUND|EAI_AGAIN|EAI_FAIL|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ERR_SOCKET_TIMEOUT|ENETUNREACH/;

const isInstalled =
  existsSync(installedLockfile) && readFileSync(installedLockfile, 'utf8') === readFileSync(lockfile, 'utf8');

if (!isInstalled) {
  process.stdout.write('Installing packages (one to three minutes) ');
  const progress = setInterval(() => process.stdout.write('.'), 3_000);
  const failure = await install();
  clearInterval(progress);
  console.log();
  if (failure !== null) {
    console.error(explain(failure));
    process.exit(1);
  }
  copyFileSync(lockfile, installedLockfile);
}

/** Returns null, or what npm has printed if the installation failed. */
async function install() {
  // Checks the network first, because without one `npm ci` takes minutes to fail.
  const silence = await npm('ping', '--fetch-retries=1', '--fetch-retry-mintimeout=1000', '--fetch-timeout=20000');
  if (silence !== null && NO_ANSWER.test(silence)) return silence;

  // Checks the disk first, because on a full one `npm ci` also takes minutes, and then names another reason.
  rmSync('node_modules', { recursive: true, force: true });
  const { bavail, bsize } = statfsSync('.');
  return bavail * bsize < NEEDED_BYTES ? 'ENOSPC' : npm('ci');
}

function npm(...words) {
  const onWindows = process.platform === 'win32';
  const child = spawn('npm', [...words, '--loglevel=error'], {
    stdio: ['ignore', 'ignore', 'pipe'],
    shell: onWindows,
    detached: !onWindows, // a process group of its own, so that `stop` can end all its processes
  });

  // npm continues after Ctrl-C, and would later delete the packages of the next installation.
  const stop = () => {
    if (onWindows) child.kill();
    else process.kill(-child.pid, 'SIGKILL');
    console.error('\nThe installation was stopped: start again to finish it.');
    process.exit(1);
  };
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'];
  for (const signal of signals) process.once(signal, stop);

  return new Promise((done) => {
    const end = (failure) => {
      for (const signal of signals) process.off(signal, stop);
      done(failure);
    };
    let output = '';
    child.stderr.setEncoding('utf8').on('data', (text) => {
      output += text;
    });
    child.once('error', (error) => end(String(error)));
    child.once('close', (code) => end(code === 0 ? null : output));
  });
}

function explain(output) {
  if (/ENOSPC/.test(output)) return 'The disk is full: free about 2 GB, then start again.';
  if (NO_ANSWER.test(output)) {
    return 'The package registry does not answer: check the network connection, then start again.';
  }
  return `${output.trim()}\nThe packages could not be installed: see the lines above, then start again.`;
}
