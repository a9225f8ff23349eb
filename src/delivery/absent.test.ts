/*
 * Reads the source text of the non-test files outside the delivery folder and lists each name they
 * import from it that the replacement module for production lacks, together with the importing
 * file.
 */
import { globSync, readFileSync } from 'node:fs';
import { expect, test } from '@jest/globals';
import * as absent from './absent';

/**
 * An import list that spans several lines matches too, because `[^}]` includes line breaks.
 */
const IMPORT = /^import \{([^}]*)\} from '@\/delivery\/[^']+';$/gm;

test('a production build finds every name that other folders import from here', () => {
  const missing = globSync('src/!(delivery)/**/*.{ts,tsx}')
    .filter((file) => !/\.test\.tsx?$/.test(file))
    .flatMap((file) =>
      [...readFileSync(file, 'utf8').matchAll(IMPORT)]
        .flatMap(([, names]) => names.split(','))
        .map((name) => name.trim().split(' as ')[0])
        .filter((name) => name && !name.startsWith('type ') && !(name in absent))
        .map((name) => `${name} in ${file}`),
    );
  expect(missing).toEqual([]);
});
