// Renders the letters of the local map from Noto Sans (SIL Open Font License), which must be installed: `npm run glyphs`.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { ensureChromium } from './chromium.ts';

const FOLDER = 'service/map/glyphs';
const STACKS = { 'Noto Sans Regular': '400', 'Noto Sans Bold': '700' };
const RANGE = 256;
const BORDER = 3;
const ASCENT = 27; // map renderers measure the top of a letter from this line, at a font size of 24

interface Glyph {
  code: number;
  data: number[];
  width: number;
  height: number;
  left: number;
  top: number;
  advance: number;
}

/** The characters of Vietnamese: ASCII, its own letters with all tone marks, and a few signs. */
const letters = [
  ...Array.from({ length: 95 }, (_, index) => String.fromCharCode(32 + index)),
  ...'·–…’°ÀÁÂÃÈÉÊÌÍÒÓÔÕÙÚÝàáâãèéêìíòóôõùúýĂăĐđĨĩŨũƠơƯư',
  ...Array.from({ length: 90 }, (_, index) => String.fromCharCode(0x1ea0 + index)),
];

const browser = await chromium.launch({ executablePath: ensureChromium() });
const page = await browser.newPage();
await page.addScriptTag({
  type: 'module',
  content: `${readFileSync('node_modules/@mapbox/tiny-sdf/index.js', 'utf8')}\nwindow.TinySDF = TinySDF;`,
});
for (const [stack, fontWeight] of Object.entries(STACKS)) {
  const glyphs = await page.evaluate(
    ([texts, weight, border]) => {
      const { TinySDF } = window as unknown as { TinySDF: typeof import('@mapbox/tiny-sdf').default };
      const pen = new TinySDF({ fontFamily: 'Noto Sans', fontWeight: weight, fontSize: 24, buffer: border });
      return texts.map((text) => {
        const { data, glyphWidth, glyphHeight, glyphLeft, glyphTop, glyphAdvance } = pen.draw(text);
        return {
          code: text.charCodeAt(0),
          data: [...data],
          width: glyphWidth,
          height: glyphHeight,
          left: glyphLeft,
          top: glyphTop,
          advance: glyphAdvance,
        };
      });
    },
    [letters, fontWeight, BORDER] as const,
  );
  mkdirSync(`${FOLDER}/${stack}`, { recursive: true });
  for (const start of new Set(glyphs.map(({ code }) => code - (code % RANGE)))) {
    const range = `${start}-${start + RANGE - 1}`;
    const within = glyphs.filter(({ code }) => code - (code % RANGE) === start);
    writeFileSync(`${FOLDER}/${stack}/${range}.pbf`, glyphFile(stack, range, within));
    console.log(`${stack} ${range}: ${within.length} letters`);
  }
}
await browser.close();

/** The file that map renderers ask for, a protocol buffer. */
function glyphFile(stack: string, range: string, glyphs: Glyph[]): Uint8Array {
  const content = glyphs.map(({ code, data, width, height, left, top, advance }) =>
    bytes(3, [
      ...number(1, code),
      ...(width > 0 ? bytes(2, data) : []),
      ...number(3, width),
      ...number(4, height),
      ...signed(5, Math.round(left)),
      ...signed(6, Math.round(top - ASCENT)),
      ...number(7, Math.round(advance)),
    ]),
  );
  return Uint8Array.from(bytes(1, [...text(1, stack), ...text(2, range), ...content.flat()]));
}

function number(field: number, value: number): number[] {
  return [...varint(field * 8), ...varint(value)];
}

function signed(field: number, value: number): number[] {
  return number(field, value >= 0 ? value * 2 : -value * 2 - 1);
}

function bytes(field: number, content: number[]): number[] {
  return [...varint(field * 8 + 2), ...varint(content.length), ...content];
}

function text(field: number, value: string): number[] {
  return bytes(field, [...Buffer.from(value)]);
}

function varint(value: number): number[] {
  return value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))];
}
