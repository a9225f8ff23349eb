const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Some keyboards write digits of their own: "٠٩٠", "०९०", "０９０". In each script they stand in a row, from zero to nine. */
export const plainDigits = (text: string): string =>
  text.replace(/\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0) ?? 0;
    let first = code;
    while (isDigit(first - 1)) first -= 1;
    return String((code - first) % 10); // some rows follow right after one another
  });
