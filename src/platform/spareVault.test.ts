import { beforeEach, expect, jest, test } from '@jest/globals';
import { createSecretStore } from './secretParts';
import { withSpare } from './spareVault';

let now = 0;
let endOfFault = Number.POSITIVE_INFINITY;
beforeEach(() => {
  endOfFault = Number.POSITIVE_INFINITY;
  jest.spyOn(performance, 'now').mockImplementation(() => now);
});

/** A phone whose key store refuses some of its keys. Entries can be removed without a key. */
function aPhone() {
  const refused = new Set<string>();
  const entries = new Map<string, string>();
  const vaultOf = (name: string) => {
    const withKey = async <T>(run: () => T) => {
      now += 10;
      if (now > endOfFault) refused.clear();
      if (refused.has(name)) throw new Error('Invalid key blob');
      return run();
    };
    return {
      read: async (key: string) => {
        const entry = entries.get(`${name} ${key}`);
        return entry === undefined ? null : withKey(() => entry);
      },
      write: (key: string, value: string) => withKey(() => void entries.set(`${name} ${key}`, value)),
      remove: async (key: string) => void entries.delete(`${name} ${key}`),
    };
  };
  return { refused, entries, secrets: createSecretStore(withSpare(vaultOf('main'), vaultOf('spare'))) };
}

test.each(['token', 'a long token '.repeat(400)])(
  'a phone that has damaged the key takes a new sign-in',
  async (token) => {
    const { refused, entries, secrets } = aPhone();
    await secrets.set('auth_token', `old ${token}`);
    refused.add('main');
    expect(await secrets.get('auth_token')).toBeNull();
    await secrets.set('auth_token', token);
    expect(await secrets.get('auth_token')).toBe(token);

    refused.clear(); // the phone has made the key anew
    expect(await secrets.get('auth_token')).toBe(token);
    await secrets.set('auth_token', 'newer');
    expect(await secrets.get('auth_token')).toBe('newer');
    refused.add('main');
    expect(await secrets.get('auth_token')).toBeNull(); // never an older one
    await secrets.remove('auth_token');
    refused.clear();
    expect(await secrets.get('auth_token')).toBeNull();
    expect([...entries.keys()].filter((key) => key.startsWith('spare auth'))).toEqual([]);
  },
);

test('a key store that does not work at present has lost nothing', async () => {
  const { refused, secrets } = aPhone();
  await secrets.set('auth_token', 'token');
  refused.add('main').add('spare');
  await expect(secrets.get('auth_token')).rejects.toThrow();
  await expect(secrets.set('auth_token', 'new')).rejects.toThrow();
  refused.clear();
  expect(await secrets.get('auth_token')).toBe('token');
});

test('a fault that passes at once does not make a secret absent', async () => {
  const { refused, secrets } = aPhone();
  await secrets.set('auth_token', 'token');
  refused.add('main');
  endOfFault = now + 200;
  expect(await secrets.get('auth_token')).toBe('token');
});
