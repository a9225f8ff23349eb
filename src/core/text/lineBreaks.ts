// What is read in one go never breaks into two lines: no-break blanks keep it together.

/** "43 phút" */
export const withUnit = (value: number | string, unit: string): string => `${value}\u00a0${unit}`;

/** Keeps "Quận 1" and "Phường 12" together. */
export const withWholeNames = (address: string): string => address.replace(/ (\d+)(?=,|$)/g, '\u00a0$1');

/** The last line has two words at least. */
export const withoutLoneWord = (text: string): string => text.replace(/ (\S+)$/, '\u00a0$1');
