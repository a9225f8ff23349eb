/*
 * Tests `withSpare` on two vaults, `main` and `spare`, which share one map under prefixed keys.
 * `aPhone` lets a test refuse a vault's key for good or for a number of attempts. So a damaged
 * key, a key store that is down and a short fault can each be played through and told apart by
 * what is read or thrown.
 */
import { expect, test } from '@jest/globals';
import { withSpare } from './spareVault';

/** A phone whose key store refuses some of its keys. Even then, entries can be removed. */
function aPhone() {
  const refused = new Set<string>();
  const entries = new Map<string, string>();
  let failures = Number.POSITIVE_INFINITY;
  const vaultOf = (name: string) => {
    const withKey = async <T>(run: () => T) => {
      // The count drops only for refused vaults, and both share it. From infinity it never runs
      // out.
      if (refused.has(name) && failures-- > 0) throw new Error('Invalid key blob');
      return run();
    };
    return {
      read: async (key: string) => {
        const entry = entries.get(`${name} ${key}`);
        // An absent entry needs no key, so it gives null even in a refused vault.
        return entry === undefined ? null : withKey(() => entry);
      },
      write: (key: string, value: string) => withKey(() => void entries.set(`${name} ${key}`, value)),
      remove: async (key: string) => void entries.delete(`${name} ${key}`),
    };
  };
  return {
    refused,
    entries,
    vault: withSpare(vaultOf('main'), vaultOf('spare')),
    recoverAfter: (count: number) => {
      failures = count;
    },
  };
}

test('if the phone has damaged its key, a new sign-in can still be stored', async () => {
  const { refused, entries, vault } = aPhone();
  await vault.write('auth_token', 'old');
  refused.add('main');
  expect(await vault.read('auth_token')).toBeNull();
  await vault.write('auth_token', 'new');
  expect(await vault.read('auth_token')).toBe('new');

  refused.clear(); // The phone has created a new key.
  // The write of `new` also removed the unreadable `old` from the main vault; otherwise `old`
  // would now hide the value in the spare one.
  expect(await vault.read('auth_token')).toBe('new');
  await vault.write('auth_token', 'newer');
  expect(await vault.read('auth_token')).toBe('newer');
  refused.add('main');
  expect(await vault.read('auth_token')).toBeNull(); // The older value must not come back.
  await vault.remove('auth_token');
  refused.clear();
  expect(await vault.read('auth_token')).toBeNull();
  // The entry `check`, written to try out the spare vault, may stay there.
  expect([...entries.keys()].filter((key) => key.startsWith('spare auth'))).toEqual([]);
});

test('if the whole key store does not work at the moment, nothing counts as lost', async () => {
  const { refused, vault } = aPhone();
  await vault.write('auth_token', 'token');
  refused.add('main').add('spare');
  await expect(vault.read('auth_token')).rejects.toThrow();
  // The spare vault refuses the value too, so the write throws before it removes the main entry,
  // and `token` survives.
  await expect(vault.write('auth_token', 'new')).rejects.toThrow();
  refused.clear();
  expect(await vault.read('auth_token')).toBe('token');
});

test('after a short fault, a secret does not count as missing', async () => {
  const { refused, vault, recoverAfter } = aPhone();
  await vault.write('auth_token', 'token');
  refused.add('main');
  // The first read of the main vault uses up the one failure; the trial write to the spare vault
  // and the second read then succeed.
  recoverAfter(1);
  expect(await vault.read('auth_token')).toBe('token');
});
