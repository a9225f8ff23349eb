// The browser that the journeys and the speed measures drive.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The path of Chromium, or null when the machine has none. */
export function findChromium(): string | null {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  for (const name of NAMES) {
    const found = folders.map((folder) => join(folder, name)).find(isProgram);
    if (found) return found;
  }
  return null;
}

/** Finds the browser. If there is none, installs it on Debian as root, and elsewhere ends with advice. */
export function ensureChromium(): string {
  const present = findChromium();
  if (present && isProgram(present)) return present;
  if (present) giveUp(`There is no program at CHROMIUM_PATH (${present}): correct it, or leave it out.`);
  if (existsSync('/etc/debian_version') && process.getuid?.() === 0) {
    console.log('Installing Chromium for the browser journeys …');
    apt('update');
    apt('install', '-y', 'chromium-headless-shell');
    const installed = findChromium();
    if (installed) return installed;
  }
  giveUp('No Chromium found: install it (Debian: apt-get install chromium-headless-shell) or set CHROMIUM_PATH.');
}

/** Waits up to five minutes if another installation is running, as on a new machine. Errors are printed by apt. */
function apt(...command: string[]) {
  spawnSync('apt-get', ['-qq', '-o', 'DPkg::Lock::Timeout=300', ...command], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

function giveUp(advice: string): never {
  console.error(advice);
  process.exit(1);
}

function isProgram(path: string) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
