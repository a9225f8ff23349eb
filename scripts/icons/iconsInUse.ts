import { globSync, readFileSync } from 'node:fs';

/** Names of icons with their characters in the font. */
export type GlyphTable = Record<string, number>;

// An icon's name may also be another word of the code ('card'): that costs a glyph too many, never one too few.
const QUOTED_WORD = /['"]([a-z0-9-]+)['"]/g;

/** Those of the icons that the code names, sorted. Platform and core draw nothing. */
export function iconsInUse(icons: string[]): string[] {
  const sources = globSync('{src,gallery}/**/*.{ts,tsx}', { exclude: ['src/platform', 'src/core'] });
  const words = new Set(
    sources.flatMap((file) => Array.from(readFileSync(file, 'utf8').matchAll(QUOTED_WORD), ([, word]) => word)),
  );
  return icons.filter((icon) => words.has(icon)).sort();
}
