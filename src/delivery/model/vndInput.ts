const PLAIN = /^[0-9]+$/;
const GROUPED = /^[0-9]{1,3}([., ])[0-9]{3}(?:\1[0-9]{3})*$/;

/** An amount in whole dong as typed: "1500000", "1.500.000", "1,500,000" or "1 500 000"; null for anything else. */
export function parseVndInput(text: string, allowZero = false, maximum = 100_000_000): number | null {
  const written = text.trim();
  if (!PLAIN.test(written) && !GROUPED.test(written)) return null;
  const vnd = Number(written.replace(/[., ]/g, ''));
  return Number.isSafeInteger(vnd) && vnd >= (allowZero ? 0 : 1) && vnd <= maximum ? vnd : null;
}
