import { countGraphemes } from 'unicode-segmenter/grapheme';
import { BANNED_PHRASES } from './bannedPhrases';

/** In characters as people count them: an emoji or a letter with its marks is one. */
export const RIDER_DISPLAY_NAME_MAX = 50;

const UNSUITABLE = 'Tên hiển thị không phù hợp. Chọn tên khác.';
const INVISIBLE = /[\s\p{Cf}]/gu;
// Controls and direction marks. Joiners stay allowed: emoji and several scripts need them.
// biome-ignore lint/suspicious/noControlCharactersInRegex: the pattern searches for them
const REFUSED = /[\u0000-\u001f\u007f-\u009f\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff]/;

const BRAND_THEN_STAFF = /^(?:zuvo|kivra)\s*(?:admin|official|support|ho tro|he thong|chinh thuc)(?!\w)/;
const STAFF_THEN_BRAND = /^(?:admin|support|ho tro|he thong|chinh thuc)\s*(?:zuvo|kivra)$/;

/** What the form shows under a rider's display name, or null when the name is fine. */
export function riderDisplayNameError(text: string): string | null {
  const name = text.trim().normalize('NFC');
  if (!name.replace(INVISIBLE, '')) return 'Nhập tên hiển thị.';
  if (countGraphemes(name) > RIDER_DISPLAY_NAME_MAX) return `Tên hiển thị tối đa ${RIDER_DISPLAY_NAME_MAX} ký tự.`;
  if (REFUSED.test(name)) return 'Tên hiển thị chứa ký tự không hợp lệ.';

  const plain = plainLetters(name);
  const unsuitable = bannedPhrase().test(plain) || BRAND_THEN_STAFF.test(plain) || STAFF_THEN_BRAND.test(plain);
  return unsuitable ? UNSUITABLE : null;
}

/** "Ｚｕｖｏ_Hỗ-Trợ" as "zuvo ho tro". */
function plainLetters(name: string): string {
  return name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[đĐ]/g, 'd')
    .toLowerCase()
    .replace(/[\s._*-]+/g, ' ')
    .trim();
}

let bannedPhrasePattern: RegExp | undefined;

/** Matches any banned phrase as whole words, also with spaces between its letters. */
function bannedPhrase(): RegExp {
  const spread = (phrase: string) => [...phrase.replaceAll(' ', '')].join(' ?');
  bannedPhrasePattern ??= new RegExp(`(?:^|[^a-z0-9])(?:${BANNED_PHRASES.map(spread).join('|')})(?![a-z0-9])`);
  return bannedPhrasePattern;
}
