/*
 * Checks how a consent label is cut and which page each document name gets. Every case runs
 * through `linked`, which writes the pieces back as one string with the links marked, so a single
 * comparison covers both the wording and the chosen pages.
 */
import { expect, test } from '@jest/globals';
import { type ConsentLink, splitConsentLabel } from './consentLabel';

/**
 * The address repeats the label it was made from, so an expected string shows which of several
 * links was picked, not just that there was one.
 */
const links = (...labels: string[]): ConsentLink[] => labels.map((label) => ({ label, url: `page of ${label}` }));
/**
 * Plain pieces are joined as they are and links become `[text](url)`. Text lost or changed while
 * cutting therefore also fails the comparison.
 */
const linked = (label: string, offered: ConsentLink[]) =>
  splitConsentLabel(label, offered)
    .map(({ text, url }) => (url ? `[${text}](${url})` : text))
    .join('');

// Each row holds the case name, the label, the offered links and the expected string. In the
// second case the label names "Điều khoản sử dụng" while only "Điều khoản" is offered: the longer
// name is cut out as one piece, equals no offered link and stays plain.
test.each([
  [
    'a document name in lower case stays so, and opens the page of that document',
    'Tôi xác nhận thông tin đúng và đồng ý điều khoản, chính sách quyền riêng tư.',
    links('Điều khoản', 'Chính sách quyền riêng tư'),
    'Tôi xác nhận thông tin đúng và đồng ý [điều khoản](page of Điều khoản), ' +
      '[chính sách quyền riêng tư](page of Chính sách quyền riêng tư).',
  ],
  [
    'a longer name is not linked to the page of a shorter one',
    'Tôi đồng ý với Điều khoản sử dụng và Chính sách quyền riêng tư của zuvo.',
    links('Điều khoản'),
    'Tôi đồng ý với Điều khoản sử dụng và Chính sách quyền riêng tư của zuvo.',
  ],
  [
    'the document that the label names, of two links',
    'Thỏa thuận đối tác tài xế: tôi đồng ý.',
    links('Điều khoản', 'Thỏa thuận đối tác tài xế'),
    '[Thỏa thuận đối tác tài xế](page of Thỏa thuận đối tác tài xế): tôi đồng ý.',
  ],
  ['no document named', 'Tôi đồng ý.', links('Điều khoản'), 'Tôi đồng ý.'],
])('%s', (_, label, offered, expected) => {
  expect(linked(label, offered)).toBe(expected);
});
