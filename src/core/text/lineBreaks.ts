// For texts as they are drawn: what is read in one go never breaks into two lines. No-break blanks keep it together.

/** Keeps "7,5 km" and "43 phút" together. */
export const withWholeUnits = (text: string): string => text.replace(/(\d) (?=km|phút|giờ|ngày)/g, '$1\u00a0');

/** Keeps "Quận 1" and "Phường 12" together. */
export const withWholeNames = (address: string): string => address.replace(/ (\d+)(?=,|$)/g, '\u00a0$1');

/** The last line has two words at least. Of three words one stands alone in any case. */
export const withoutLoneWord = (text: string): string => text.replace(/( \S+ \S+) (\S+)$/, '$1\u00a0$2');
