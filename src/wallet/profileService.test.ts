/*
 * Runs the profile service against a scripted server to check which answers may become the known
 * profile. Late answers for another account and records without usable content must not, while
 * damaged legal acceptances only affect their own field.
 */
import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { profileService } from './profileService';

test('a name that is saved while its account signs out is not shown in the next account', async () => {
  let answer = (_: object) => {};
  scriptServer({
    'PATCH /me/': () => new Promise((resolve) => (answer = (data) => resolve({ data }))),
    'GET /me/': { data: { id: 'binh', name: 'Bình' } },
  });
  setApiAuthToken('an');
  const saving = profileService.updateMe({ name: 'An' });
  // Until the request has reached the scripted handler, `answer` is still the empty function, and
  // calling it would leave `saving` pending forever.
  await new Promise(setImmediate); // Lets the request start.
  clearAllMemoryReadCaches();
  setApiAuthToken('binh');
  answer({ id: 'an', name: 'An' });
  await saving;
  expect(await profileService.getMe()).toMatchObject({ name: 'Bình' });
});

test('an answer without the account fails, and does not replace the known profile', async () => {
  const server = scriptServer({ 'PATCH /me/': { data: {} }, 'GET /me/': { data: { id: 'an', name: 'An' } } });
  await expect(profileService.updateMe({ name: 'Ân' })).rejects.toThrow('no usable record');
  expect(await profileService.getMe()).toMatchObject({ name: 'An' });
  server.answer('GET /me/', { data: {} });
  // `force` is needed because the profile read just before could otherwise be returned without
  // asking the server.
  await expect(profileService.getMe({ force: true })).rejects.toThrow('no usable record');
});

test('invalid legal acceptances do not make the whole profile fail', async () => {
  const accepted = { title: 'Điều khoản', current: true, acceptedAt: '2026-01-31', sections: [] };
  // Each pair holds the input and the expected result: a non-list becomes null, 'half' is dropped,
  // and title 5 becomes '5' with defaults for the other fields.
  for (const [legalAcceptances, read] of [
    ['all', null],
    [
      [accepted, 'half', { title: 5, sections: 'none' }],
      [accepted, { ...accepted, title: '5', current: false, acceptedAt: '' }],
    ],
  ]) {
    scriptServer({ 'GET /me/': { data: { id: 'an', role: 'rider', phone: '0901234567', legalAcceptances } } });
    expect(await profileService.getMe({ force: true })).toMatchObject({ id: 'an', legalAcceptances: read });
  }
});
