import { readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const LONG_NAME = /(?:__shared-[0-9a-f]+-)?([0-9a-f]{10})[0-9a-f]{22}\.js/g;
const shorten = (text: string) => text.replace(LONG_NAME, '$1.js');

/** The start names hundreds of scripts that it may load later: their names were a fifteenth of it. */
export function shortenNames(build: string, scripts: string): void {
  const page = join(build, 'index.html');
  writeFileSync(page, shorten(readFileSync(page, 'utf8')));
  const folder = join(build, scripts);
  for (const name of readdirSync(folder)) {
    const path = join(folder, name);
    writeFileSync(path, shorten(readFileSync(path, 'utf8')));
    renameSync(path, join(folder, shorten(name)));
  }
}
