import { globSync, readFileSync } from 'node:fs';

/** Names of icons with their characters in the font. */
export type GlyphTable = Record<string, number>;

// Words like 'card' can be the name of an icon or something else. The font may get an icon too many, but misses none.
const QUOTED_WORD = /['"]([a-z0-9-]+)['"]/g;

/** The icons whose names appear in the code, sorted. `platform` and `core` are skipped, because they draw nothing. */
export function iconsInUse(icons: string[]): string[] {
  const sources = globSync('{src,gallery}/**/*.{ts,tsx}', { exclude: ['src/platform', 'src/core'] });
  const words = new Set(
    sources.flatMap((file) => Array.from(readFileSync(file, 'utf8').matchAll(QUOTED_WORD), ([, word]) => word)),
  );
  return icons.filter((icon) => words.has(icon)).sort();
}
