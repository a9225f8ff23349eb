import { encode } from 'uqr';

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A QR code in pixels. */
export interface QrGeometry {
  /** Width and height of the picture. */
  size: number;
  /** Modules on each side of the code. */
  modules: number;
  /** Pixels per module. */
  scale: number;
  /** Pixels from the edge to the first module. */
  inset: number;
  /** The dark modules; neighbours in a row are one rectangle. */
  rects: Rect[];
}

const QUIET_ZONE = 4; // QR readers need a white margin of 4 modules.

export function referralQrGeometry(text: string, size: number): QrGeometry {
  if (!text || text.length > 2_048 || !Number.isInteger(size) || size < 128 || size > 1_024) {
    throw new Error('Không tạo được mã QR.');
  }
  const { data, size: modules } = encode(text, { ecc: 'M', boostEcc: false, border: 0 });
  const scale = Math.floor(size / (modules + 2 * QUIET_ZONE));
  if (scale < 1) throw new Error('Ảnh quá nhỏ để tạo mã QR.');
  const inset = Math.floor((size - modules * scale) / 2);
  const rects = data.flatMap((row, index) =>
    darkRuns(row).map(([start, length]) => ({
      x: inset + start * scale,
      y: inset + index * scale,
      width: length * scale,
      height: scale,
    })),
  );
  return { size, modules, scale, inset, rects };
}

/** Where each run of dark modules begins, and its length. */
export function darkRuns(row: boolean[]): [start: number, length: number][] {
  const runs: [number, number][] = [];
  row.forEach((isDark, index) => {
    if (!isDark) return;
    if (row[index - 1]) runs[runs.length - 1][1] += 1;
    else runs.push([index, 1]);
  });
  return runs;
}
