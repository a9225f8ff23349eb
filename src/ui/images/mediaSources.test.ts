/*
 * Pins down which addresses count as public pictures, when the token goes along, and how versions
 * and ids enter an address. Results are compared directly, without network or files.
 */
import { expect, test } from '@jest/globals';
import { API_BASE_URL } from '@/core/config/constants';
import {
  mediaUrl,
  peerAvatarSource,
  privateImageSource,
  publicImageUrl,
  rideBankTransferQrSource,
  riderAvatarSource,
} from './mediaSources';

const PICTURE = `${API_BASE_URL}/uploads/ui-media/cover_1.v2.PNG`;

// Among the refused rows, a user name, query or fragment makes the address differ from origin plus
// path, a file name may not start with a dot or contain a slash, and 1024 letters plus folder and
// ending exceed the limit of 1024 characters.
test.each([
  ['/uploads/ui-media/cover_1.v2.PNG', PICTURE],
  ['uploads/ui-media/cover_1.v2.PNG', PICTURE],
  [PICTURE, PICTURE],
  [PICTURE.replace('://', '://user:pass@'), null],
  [PICTURE.replace('https:', 'http:'), null],
  [PICTURE.replace('//', '//cdn.'), null],
  [`${PICTURE}?v=2`, null],
  [`${PICTURE}#top`, null],
  ['/uploads/ui-media/cover.svg', null],
  ['/uploads/ui-media/cover', null],
  ['/uploads/ui-media/.png', null],
  ['/uploads/ui-media/more/cover.png', null],
  ['/uploads/ui-media/../avatars/7.png', null],
  ['/uploads/avatars/7.png', null],
  [`/uploads/ui-media/${'a'.repeat(1024)}.png`, null],
  ['', null],
  [null, null],
])('public picture address of %s', (value, address) => {
  expect(publicImageUrl(value)).toBe(address);
});

test('the token is sent only to our own server', () => {
  const headers = { Authorization: 'Bearer secret' };
  expect(privateImageSource('secret', '/me/avatar')).toEqual({ uri: mediaUrl('/me/avatar'), headers });
  expect(privateImageSource('secret', mediaUrl('/me/avatar'))).toEqual({ uri: mediaUrl('/me/avatar'), headers });
  // The second address begins with the text of our base address but has another origin, so
  // comparing prefixes would send the token there.
  for (const elsewhere of ['https://pictures.example/7.png', `${API_BASE_URL}.example/7.png`]) {
    expect(privateImageSource('secret', elsewhere)).toEqual({ uri: elsewhere });
    expect(peerAvatarSource('secret', 'driver', 'd1', elsewhere)).toEqual({ uri: elsewhere });
  }
});

test('a new avatar gets a new address', () => {
  expect(riderAvatarSource(null, null, 'a/b 3').uri).toBe(`${API_BASE_URL}/me/avatar?v=a%2Fb%203`);
  expect(riderAvatarSource(null).uri).toBe(`${API_BASE_URL}/me/avatar`);
  // A local file wins over the version and gets no header, even with a token.
  expect(riderAvatarSource('secret', 'file:///new.jpg', 3)).toEqual({ uri: 'file:///new.jpg' });
  expect(peerAvatarSource(null, 'driver', 'd1', '3')?.uri).toBe(`${API_BASE_URL}/me/peer-avatar/driver/d1?v=3`);
});

test('an id leads to no other address of our server', () => {
  expect(peerAvatarSource(null, 'driver', '../../avatar')?.uri).toBe(
    `${API_BASE_URL}/me/peer-avatar/driver/..%2F..%2Favatar`,
  );
  // Encoding would leave `..` unchanged, and URL parsers resolve it to the parent folder, so such
  // an id gives no source.
  expect(peerAvatarSource('secret', 'driver', '..', '3')).toBeNull();
  expect(rideBankTransferQrSource('secret', '..')).toBeNull();
});
