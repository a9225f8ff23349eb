/*
 * Tests the secret store on a key store in memory that can fail after a set number of changes.
 * `aVault` hands out the store, its raw entries and `dieAfter`, so a test can write through the
 * store, look at what lies underneath, delete a part or cut a write short, and then read again.
 * The two long texts mix characters of one to four bytes and need several parts.
 */
import { expect, test } from '@jest/globals';
import { createSecretStore, vaultKey } from './secretParts';

/** A key store that loses its power after a number of changes. */
function aVault(changesUntilDeath = Number.POSITIVE_INFINITY) {
  const entries = new Map<string, string>();
  let left = changesUntilDeath;
  const change = (run: () => void) => {
    // The count is checked before it drops: 0 refuses the very next change, 2 lets two through.
    // Reads go on working, as after a restart.
    if (left-- <= 0) throw new Error('The phone went off.');
    run();
  };
  const secrets = createSecretStore({
    read: async (key) => entries.get(key) ?? null,
    write: async (key, value) => change(() => entries.set(key, value)),
    remove: async (key) => change(() => entries.delete(key)),
  });
  return {
    secrets,
    entries,
    dieAfter: (changes: number) => {
      left = changes;
    },
  };
}

const ATTEMPT = 'driver_direct_registration_attempt';
const identity = 'Nguyễn Thị Ánh Tuyết 😀 '.repeat(150); // some 5 KB
const newIdentity = 'Trần Văn Đức 👍 '.repeat(400);

// Without the `=` that marks a short text, `+1:3` would be read as a head that names three missing
// parts.
test.each([
  ['nothing', ''],
  ['a token', 'eyJhbGciOi.J9.abc'],
  ['a text that looks like the head of a split one', '+1:3'],
  ['exactly 2,000 bytes', 'é'.repeat(1_000)],
  ['one byte more', `${'é'.repeat(1_000)}a`],
  ['a long text with signs of four bytes', identity],
])('keeps %s', async (_, value) => {
  const { secrets, entries } = aVault();
  await secrets.set('auth_token', value);
  expect(await secrets.get('auth_token')).toBe(value);
  // A short text may have 2,000 bytes, and its `=` adds one.
  for (const entry of entries.values()) expect(Buffer.byteLength(entry)).toBeLessThanOrEqual(2_001);
});

test('nothing of a secret stays behind when it is replaced or removed', async () => {
  const { secrets, entries } = aVault();
  await secrets.set(ATTEMPT, identity);
  await secrets.set(ATTEMPT, newIdentity);
  expect(await secrets.get(ATTEMPT)).toBe(newIdentity);
  await secrets.set(ATTEMPT, 'short');
  // The head is replaced first and the parts with the stamp 2 are removed after it, so one entry
  // is left.
  expect([...entries]).toEqual([[ATTEMPT, '=short']]);
  await secrets.set(ATTEMPT, identity);
  await secrets.remove(ATTEMPT);
  expect(entries.size).toBe(0);
  expect(await secrets.get(ATTEMPT)).toBeNull();
});

test('a phone that dies at any point of a write holds the old value or the new one', async () => {
  for (const next of [newIdentity, 'short']) {
    // `newIdentity` has 9,600 bytes: five parts, the head and the removal of three old parts make
    // nine changes. So the loop covers each point of failure and also writes that finish.
    for (let changes = 0; changes < 12; changes++) {
      const { secrets, dieAfter } = aVault();
      await secrets.set(ATTEMPT, identity);
      dieAfter(changes);
      await secrets.set(ATTEMPT, next).catch(() => undefined);
      expect([identity, next]).toContain(await secrets.get(ATTEMPT));

      // With power again, a write must succeed over whatever parts the broken one left behind.
      dieAfter(Number.POSITIVE_INFINITY);
      await secrets.set(ATTEMPT, `${next} again`);
      expect(await secrets.get(ATTEMPT)).toBe(`${next} again`);
    }
  }
});

test('a lost part makes the value absent, and it can be written anew', async () => {
  const { secrets, entries } = aVault();
  await secrets.set(ATTEMPT, identity);
  // The middle one of three parts; the head `+1:3` still names it.
  entries.delete(`${ATTEMPT}.1.1`);
  expect(await secrets.get(ATTEMPT)).toBeNull();
  await secrets.set(ATTEMPT, newIdentity);
  expect(await secrets.get(ATTEMPT)).toBe(newIdentity);
});

test('who reads while the value is replaced gets one of the two, never a mixture or nothing', async () => {
  const { secrets } = aVault();
  await secrets.set(ATTEMPT, identity);
  const writing = secrets.set(ATTEMPT, newIdentity);
  // These reads take turns with the write at each `await`, so they can meet it between two of its
  // steps.
  const seen = await Promise.all(Array.from({ length: 30 }, () => secrets.get(ATTEMPT)));
  await writing;
  for (const value of seen) expect([identity, newIdentity]).toContain(value);
});

test.each([
  ['auth_token', 'auth_token'],
  ['zuvo.driver.login.device', 'zuvo.driver.login.device'],
  ['@zuvo:registration-phone-pending:v1', '.40zuvo.3Aregistration-phone-pending.3Av1'],
  ['@a.b/ừ', '.40a.2Eb.2F.E1.BB.AB'],
])('%s lies under %s', (name, key) => expect(vaultKey(name)).toBe(key));
