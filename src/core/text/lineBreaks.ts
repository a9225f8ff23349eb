// For texts on the screen: no-break spaces keep words together that belong on one line.

/** Keeps "7,5 km" and "43 phút" together. */
export const withWholeUnits = (text: string): string => text.replace(/(\d) (?=km|phút|giờ|ngày)/g, '$1\u00a0');

/** Keeps "Quận 1" and "Phường 12" together. */
export const withWholeNames = (address: string): string => address.replace(/ (\d+)(?=,|$)/g, '\u00a0$1');

/** Keeps the last two words together, if the text has more than three. */
export const withoutLoneWord = (text: string): string => text.replace(/( \S+ \S+) (\S+)$/, '$1\u00a0$2');
