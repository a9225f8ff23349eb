import { chromium } from '@playwright/test';
import fs from 'node:fs';
import { findChromium } from './scripts/chromium.ts';
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--use-gl=swiftshader','--enable-unsafe-swiftshader'] });
const page = await browser.newPage();
await page.goto('about:blank');
const data = fs.readFileSync('/tmp/rules/big.jpg').toString('base64');
await page.evaluate((b64) => { const bin = atob(b64); const a = new Uint8Array(bin.length); for (let i=0;i<bin.length;i++) a[i]=bin.charCodeAt(i); window.blob = new Blob([a], {type:'image/jpeg'}); }, data);
const cdp = await page.context().newCDPSession(page);
await cdp.send('Emulation.setCPUThrottlingRate', { rate: Number(process.argv[2] ?? 4) });
console.log(await page.evaluate(async () => {
  const best = {}; const note = (k, t) => { const d = performance.now() - t; best[k] = Math.min(best[k] ?? 1e9, Math.round(d)); };
  const wait = () => new Promise(r => setTimeout(r, 300));
  for (let round = 0; round < 6; round++) {
    let t = performance.now();
    const url = URL.createObjectURL(blob);
    await new Promise((r) => { const i = new Image(); i.onload = r; i.src = url; });
    note('meta', t);
    for (const [name, quality, opts] of [['high', 'high'], ['highRead', 'high', { willReadFrequently: true }], ['mediumRead', 'medium', { willReadFrequently: true }], ['lowRead', 'low', { willReadFrequently: true }]]) {
      await wait(); t = performance.now(); const t0 = t;
      const b = await createImageBitmap(blob); note(name + '.decode', t); t = performance.now();
      const c = new OffscreenCanvas(2400, 1800); const p = c.getContext('2d', opts); p.imageSmoothingQuality = quality; p.drawImage(b, 0, 0, 2400, 1800); b.close();
      note(name + '.draw', t); t = performance.now();
      await c.convertToBlob({ type: 'image/jpeg', quality: 0.82 }); note(name + '.encode', t); note(name + '.total', t0);
    }
    await wait(); t = performance.now(); const t0 = t;
    const b = await createImageBitmap(blob, { resizeWidth: 2400, resizeHeight: 1800, resizeQuality: 'medium' }); note('resized.decode', t); t = performance.now();
    const c = new OffscreenCanvas(2400, 1800); c.getContext('2d', { willReadFrequently: true }).drawImage(b, 0, 0); note('resized.draw', t); t = performance.now();
    await c.convertToBlob({ type: 'image/jpeg', quality: 0.82 }); note('resized.encode', t); note('resized.total', t0);
  }
  return best;
}));
await browser.close();
