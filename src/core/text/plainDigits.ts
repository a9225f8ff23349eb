const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Writes all digits as 0–9: some keyboards have others, "٠٩٠" or "०९०". In Unicode, each script has its ten in a row. */
export const plainDigits = (text: string): string =>
  text.replace(/\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0) ?? 0;
    let first = code;
    while (isDigit(first - 1)) first -= 1;
    return String((code - first) % 10); // some rows follow directly after another one
  });
