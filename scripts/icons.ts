// Makes the icon font: the icons of Ionicons (MIT licence) that the code uses. `npm run icons`.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import subsetFont from 'subset-font';
import { type GlyphTable, iconsInUse } from './icons/iconsInUse.ts';

const ionicons = createRequire(import.meta.url)
  .resolve('@expo/vector-icons/package.json')
  .replace(/package\.json$/, '');
const vendor = `${ionicons}build/vendor/react-native-vector-icons`;
const all: GlyphTable = JSON.parse(readFileSync(`${vendor}/glyphmaps/Ionicons.json`, 'utf8'));

const names = iconsInUse(Object.keys(all));
const glyphs: GlyphTable = Object.fromEntries(names.map((name) => [name, all[name]]));
const font = await subsetFont(
  readFileSync(`${vendor}/Fonts/Ionicons.ttf`),
  String.fromCodePoint(...Object.values(glyphs)),
  { targetFormat: 'truetype' },
);

mkdirSync('assets/fonts', { recursive: true });
writeFileSync('assets/fonts/AppIcons.json', `${JSON.stringify(glyphs, null, 2)}\n`);
writeFileSync('assets/fonts/AppIcons.ttf', font);
console.log(`assets/fonts: ${names.length} icons, ${Math.round(font.length / 1024)} KB`);
