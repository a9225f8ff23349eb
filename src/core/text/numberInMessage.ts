/** Whether a text says more than a number that is written with blanks, dots and dashes. */
export const isMessage = (text: string): boolean => /[0-9]/.test(text) && /[^0-9\s.\p{Pd}]/u.test(text);

/**
 * The only number of that length in a message like "STK 0123 456 789 MB, chuyển 50k". If another can be meant, there is none:
 * no money must go to somebody else.
 */
export function numberInMessage(message: string, shortest: number, longest: number): string {
  const fits = ({ length }: string) => length >= shortest && length <= longest;
  const text = message.normalize().replace(/[^\S\r\n]+/g, ' ');
  const numbersOnly = NO_NUMBERS.reduce((rest, pattern) => rest.replace(pattern, ','), text);
  const found = new Set<string>();
  for (const [written] of numbersOnly.matchAll(/[0-9]+([ .\p{Pd}][0-9]+)*/gu)) {
    const groups = written.split(/[^0-9]/);
    const whole = groups.join('');
    if (fits(whole)) {
      if (!isOneNumber(written)) return '';
      found.add(whole);
    } else {
      for (const group of groups.filter(fits)) {
        if (whole.length - group.length >= shortest) return ''; // the other groups can be a number, too
        found.add(group);
      }
    }
  }
  return found.size === 1 ? [...found][0] : '';
}

/** Sums, times and dates. The last digits of an account are no sum because "VND" or Mr Triệu's name stands behind them. */
const NO_NUMBERS = [
  /(?<![0-9][.,]?)[1-9][0-9]{0,2}([.,][0-9]{2,3})+ ?(₫|đồng|(vn)?[dđ])(?!\p{L})/giu, // "500.000₫"
  /(?<![0-9][ .,-]?)[1-9][0-9 ]{0,7}000 ?(₫|đồng|(vn)?[dđ])(?!\p{L})/giu, // "500 000 VND"
  /(?<![0-9][.,]?)[0-9]{1,4}([.,][0-9]{1,3})?(k|tr[0-9]*)(?!\p{L})/giu, // "50k", "2tr5"
  /(?<![0-9][.,]?)[0-9]{1,2}([.,][0-9]{1,3})? ?(nghìn|nghin|ngàn|triệu|trieu)(?!\p{L})/gu, // "2 triệu"
  /(?<![0-9])[0-9]{1,2}[:h/][0-9]{1,2}([:/][0-9]{2,4})?(?![0-9])/g, // "12:05", "12/05/2021"
  /(?<![0-9][.-]?)[0-9]{1,2}([.-])[0-9]{1,2}\1[0-9]{4}(?![0-9])/g, // "12-05-2021"
];

/** Whether groups of digits are one number. Behind a blank, something else may follow: "0123456789 2 Lê Lợi". */
const isOneNumber = (written: string) =>
  !written.includes(' ') || (USUAL_GROUPS.test(written) && !PHONE_AHEAD.test(written) && !SUM_BEHIND.test(written));

/** "0071 001 234567", "310 10 00 0123456"; "1903 3344 4501 23"; "1 2 3 4 5 6" */
const USUAL_GROUPS = /^([0-9]{3,7}( [0-9]{2,4})* [0-9]{3,}|([0-9]{4} )+[0-9]{2}|([0-9] )+[0-9])$/;

/** "0912 345 678 …", but "0371 000 456 789" is an account. */
const PHONE_AHEAD = /^0[35789]( ?[0-9]){2} ?(?!00)[0-9]( ?[0-9]){5} /;

/** "… 500 000", "… 50000" */
const SUM_BEHIND = / [1-9][0-9]{0,2} ?000$/;
