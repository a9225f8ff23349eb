/** A text without diacritics, letter case and punctuation: "TP. Hồ Chí Minh" becomes "tp ho chi minh". */
export function plainWords(text: string): string {
  return withoutDiacritics(text)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
}

/** "Trần Đức" becomes "Tran Duc". */
export const withoutDiacritics = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replaceAll('đ', 'd')
    .replaceAll('Đ', 'D');
