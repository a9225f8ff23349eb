// Brings the packages of the lockfile. Plain JavaScript without packages: it runs on whatever Node.js the machine has.
import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, readFileSync, rmSync } from 'node:fs';

const lockfile = 'package-lock.json';
const installedLockfile = 'node_modules/.installed-package-lock.json';

const isInstalled =
  existsSync(installedLockfile) && readFileSync(installedLockfile, 'utf8') === readFileSync(lockfile, 'utf8');

if (!isInstalled) {
  console.log('Installing packages (about a minute) …');
  rmSync(installedLockfile, { force: true });
  const npm = spawnSync('npm', ['ci', '--loglevel=error'], {
    stdio: ['ignore', 'inherit', 'pipe'],
    encoding: 'utf8',
    shell: process.platform === 'win32',
  });
  if (npm.status !== 0) {
    console.error(explain(npm.stderr || String(npm.error ?? '')));
    process.exit(1);
  }
  copyFileSync(lockfile, installedLockfile);
}

function explain(output) {
  if (/ENOSPC/.test(output)) return 'The disk is full: free about 2 GB, then start again.';
  if (/ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ENETUNREACH/.test(output)) {
    return 'The package registry does not answer: check the network connection, then start again.';
  }
  return `${output.trim()}\nThe packages could not be installed: see the lines above, then start again.`;
}
