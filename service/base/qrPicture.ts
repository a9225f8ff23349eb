// QR codes as PNG pictures.
import { crc32, deflateSync } from 'node:zlib';
import { encode } from 'uqr';

/**
 * Turns a text into a greyscale PNG by widening each module to a block of 8 by 8 pixels. A grid of
 * 29 modules, border included, becomes 232 pixels wide and high.
 */
const PIXELS_PER_MODULE = 8;

export function qrPicture(text: string): Buffer {
  const { data, size } = encode(text, { border: 4 });
  const width = size * PIXELS_PER_MODULE;
  const rows = data.flatMap((modules) => {
    const row = Buffer.alloc(1 + width); // a filter byte, then one byte a pixel
    for (let x = 0; x < width; x++) row[1 + x] = modules[Math.floor(x / PIXELS_PER_MODULE)] ? 0 : 255;
    // The same buffer stands for all 8 pixel rows, as it is only read afterwards.
    return Array<Buffer>(PIXELS_PER_MODULE).fill(row);
  });
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(width, 4);
  header[8] = 8; // bits a pixel, grey
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/**
 * The length counts the content alone, but the checksum covers the type as well.
 */
function chunk(type: string, content: Buffer) {
  const body = Buffer.concat([Buffer.from(type), content]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(content.length, 0);
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}
