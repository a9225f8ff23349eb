/*
 * Checks an invite from its QR picture to the message that carries it. The picture test unpacks
 * the finished PNG and compares sampled pixels with the rectangles from the geometry, so drawing
 * and layout have to agree. The sharing and saving tests read back what the test device recorded.
 * Device records and the Zalo setting outlive a single test, hence the reset before each one.
 */
import { inflateSync } from 'node:zlib';
import { beforeEach, expect, test } from '@jest/globals';
import { appInfo } from '@/platform/appInfo';
import { readBlob } from '@/platform/memoryFiles';
import { testDevice } from '@/platform/testDevice';
import { downloadQrImage, PNG_DATA } from './downloadQrImage';
import { darkRuns, referralQrGeometry } from './referralQrGeometry';
import { referralQrImage } from './referralQrImage';
import { shareReferralInvite } from './shareInvite';

beforeEach(() => {
  testDevice.reset();
  delete appInfo.settings.zaloSharePage;
});

test('every dark pixel belongs to the code, and there is a margin around it', () => {
  const picture = Buffer.from(referralQrImage('rider:1', 'AB12').slice(PNG_DATA.length), 'base64');
  // A PNG chunk puts a four-byte length before its type, so the length is read at `start - 4` and
  // the data begins at `start + 4`.
  const start = picture.indexOf('IDAT');
  const rows = inflateSync(picture.subarray(start + 4, start + 4 + picture.readUInt32BE(start - 4)));
  // A row takes 41 bytes: one filter byte and 320 / 8 pixel bytes. Pixel x = 10 is in the row's
  // byte 2 under mask 0x20, and a cleared bit is black.
  const isDark = (x: number, y: number) => (rows[y * 41 + 1 + (x >> 3)] & (0x80 >> (x & 7))) === 0;

  const { rects, inset, scale, modules } = referralQrGeometry('https://api.zuvo.example/invite/AB12', 320);
  expect(inset).toBeGreaterThanOrEqual(4 * scale);
  expect(inset * 2 + scale * modules).toBeLessThanOrEqual(320);
  const isInside = (x: number, y: number) =>
    rects.some((rect) => x >= rect.x && x < rect.x + rect.width && y >= rect.y && y < rect.y + rect.height);
  // This link gives 29 modules, so the scale is floor(320 / 37) = 8, and steps of 3 still hit
  // every module.
  for (let y = 0; y < 320; y += 3) {
    for (let x = 0; x < 320; x += 3) if (isDark(x, y) !== isInside(x, y)) throw new Error(`Wrong at ${x}, ${y}`);
  }
});

test('neighbouring dark modules of a row become one rectangle', () => {
  expect(darkRuns([true, true, false, true])).toEqual([
    [0, 2],
    [3, 1],
  ]);
});

test.each([
  ['nothing', '', 320],
  ['a text that is too long', 'x'.repeat(2_049), 320],
  ['a picture that is too small', 'x', 127],
  ['a picture that is too large', 'x', 1_025],
  ['more modules than pixels', 'x'.repeat(2_000), 128],
])('%s gives no QR code', (_name, text, size) => {
  expect(() => referralQrGeometry(text, size)).toThrow();
});

test("an invite is sent by Zalo, or by the phone's sharing if Zalo cannot be opened", async () => {
  await shareReferralInvite('ab 12', 'driver');
  const link = 'https://api.zuvo.example/invite/AB%2012';
  const text = `Quét mã / mở link để tải zuvo và trở thành khách của tôi:\nab 12\n${link}`;
  expect(testDevice.records('sharedTexts')).toEqual([text]);

  appInfo.settings.zaloSharePage = 'https://share.example/share';
  await shareReferralInvite('ab 12', 'driver');
  const [page] = testDevice.records('openedUrls');
  expect([...new URL(page).searchParams]).toEqual([
    ['u', link],
    ['t', text],
  ]);
  testDevice.set('unopenable', /share\.example/);
  await shareReferralInvite('ab 12', 'driver');
  // The first entry is from the share before Zalo was set up; sharing through Zalo added none.
  expect(testDevice.records('sharedTexts')).toEqual([text, text]);
});

test('the saved picture has a file name that is valid on every phone', async () => {
  await downloadQrImage(`${PNG_DATA}${btoa('picture')}`, 'zuvo-invite-AB 12/ü');
  const [file] = testDevice.records('sharedFiles');
  expect(file).toMatch(/\/zuvo-invite-AB_12__\.png$/);
  expect(await (await readBlob(file)).text()).toBe('picture');
});
