import type { Rect } from './referralQrGeometry';

/**
 * A white square with black rectangles as a PNG file in Base64. One bit per pixel is small enough without compression.
 */
export function writeBlackWhitePng(size: number, rects: Rect[]): string {
  const rowLength = 1 + Math.ceil(size / 8); // Each row has a filter byte before its pixels.
  const pixels = new Uint8Array(rowLength * size).fill(0xff);
  for (let y = 0; y < size; y++) pixels[y * rowLength] = 0;
  for (const { x, y, width, height } of rects) {
    for (let row = y; row < y + height; row++) {
      for (let column = x; column < x + width; column++) {
        pixels[row * rowLength + 1 + (column >> 3)] &= ~(0x80 >> (column & 7));
      }
    }
  }
  const header = [...bigEndian(size), ...bigEndian(size), 1, 0, 0, 0, 0]; // One bit per pixel, greyscale.
  const file = [
    ...[0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
    ...chunk('IHDR', header),
    ...chunk('IDAT', stored(pixels)),
    ...chunk('IEND', []),
  ];
  return btoa(file.map((byte) => String.fromCharCode(byte)).join(''));
}

function chunk(type: string, content: number[]): number[] {
  const body = [...[...type].map((letter) => letter.charCodeAt(0)), ...content];
  return [...bigEndian(content.length), ...body, ...bigEndian(crc32(body))];
}

const LONGEST_BLOCK = 0xffff;

/** PNG requires a deflate stream. This one stores the bytes uncompressed. */
function stored(bytes: Uint8Array): number[] {
  const stream = [0x78, 0x01];
  for (let start = 0; start < bytes.length; start += LONGEST_BLOCK) {
    const block = bytes.subarray(start, start + LONGEST_BLOCK);
    const isLast = start + LONGEST_BLOCK >= bytes.length;
    stream.push(Number(isLast), ...littleEndian(block.length), ...littleEndian(~block.length));
    for (const byte of block) stream.push(byte);
  }
  return [...stream, ...bigEndian(adler32(bytes))];
}

const bigEndian = (value: number) => [value >>> 24, (value >>> 16) & 0xff, (value >>> 8) & 0xff, value & 0xff];
const littleEndian = (value: number) => [value & 0xff, (value >>> 8) & 0xff];

function crc32(bytes: number[]): number {
  let crc = -1;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1;
  }
  return ~crc;
}

function adler32(bytes: Uint8Array): number {
  let [a, b] = [1, 0];
  for (const byte of bytes) {
    a = (a + byte) % 65_521;
    b = (b + a) % 65_521;
  }
  return b * 65_536 + a;
}
