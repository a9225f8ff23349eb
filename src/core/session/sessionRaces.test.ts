/*
 * Checks that overlapping session operations leave one consistent result. Each seed drives one
 * simulated life: the app starts against faked login and logout answers, 25 random steps are fired
 * without waiting for their results, and the state is read once things have settled. The test then
 * compares the store, the client's bearer token and the phone's storage.
 */
import { afterEach, expect, jest, test } from '@jest/globals';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { randomNumbers } from '../api/randomNumbers';
import { AUTH_PROFILE_KEY, type AuthSession, TOKEN_KEY } from './sessionTypes';
import { startApp } from './startApp';

const PHONE = '0901234567';
const LIVES = 50;
const STEPS = 25;

afterEach(() => {
  jest.useRealTimers();
});

/** Signs in and out, renews and changes the session at random. Returns the state after all of it has ended. */
async function liveThrough(seed: number, storageMayFail: boolean) {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31) });
  testDevice.reset();
  const { upTo, oneOf } = randomNumbers(seed);

  let sessions = 0;
  // The counter makes each token unique, so a stale one shows up: the third session, if for binh,
  // has token "binh 3" and name "3".
  const newSession = (id = oneOf('an', 'binh')): AuthSession => {
    sessions += 1;
    return { token: `${id} ${sessions}`, profile: { id, role: 'rider', phone: PHONE, name: `${sessions}` } };
  };
  const app = await startApp({
    'POST /auth/login': () => ({ data: newSession(), afterMs: 1 + upTo(3_000) }),
    'POST /auth/logout': () => ({ afterMs: 1 + upTo(3_000) }),
  });
  await app.auth().hydrate();

  const steps: (() => Promise<unknown> | undefined)[] = [
    () => app.auth().login(PHONE, '123456', 'rider'),
    () => app.auth().signOut({ force: oneOf(true, false) }),
    () => {
      const screen = new AbortController();
      if (oneOf(true, false)) setTimeout(() => screen.abort(), upTo(100));
      return app.auth().acceptOtpSession(newSession(), screen.signal);
    },
    () => {
      // Reads the token when the step runs, so the renewal can become outdated while it is being
      // stored.
      const { token, profile, refreshRiderSession } = app.auth();
      return token && profile
        ? refreshRiderSession(newSession(profile.id), token, new AbortController().signal)
        : undefined;
    },
    () => {
      const { profile, syncProfile } = app.auth();
      return profile ? syncProfile({ ...profile, name: `${upTo(1_000)}` }) : undefined;
    },
    async () => {
      if (storageMayFail) testDevice.set('secureStorageWrites', oneOf('fail', 'hang', undefined));
    },
  ];
  for (let step = 0; step < STEPS; step += 1) {
    // Not awaited, so that later steps can overlap this one; a rejected step is acceptable here.
    oneOf(...steps)()?.catch(() => {});
    await jest.advanceTimersByTimeAsync(oneOf(0, upTo(4_000)));
  }
  // Must outlast the slowest chain: the step limits of one sign-out alone add up to 17.5 s.
  await jest.advanceTimersByTimeAsync(60_000);

  const { token, profile, loading } = app.auth();
  const onPhone = {
    token: await secureStorage.get(TOKEN_KEY),
    profile: JSON.parse((await storage.get(AUTH_PROFILE_KEY)) ?? 'null'),
  };
  return { token, profile, loading, bearer: await app.bearer(), onPhone };
}

test.each([false, true])(
  'after random changes of the session, the store, the client and the phone agree (storage may fail: %s)',
  async (storageMayFail) => {
    for (let seed = 1; seed <= LIVES; seed += 1) {
      const { token, profile, loading, bearer, onPhone } = await liveThrough(seed, storageMayFail);
      // "an 7" gives "an", which must be the profile's id; signed out, both are undefined.
      const account = token?.split(' ')[0];
      expect({ seed, loading, bearer, account }).toEqual({ seed, loading: false, bearer: token, account: profile?.id });
      // Skipped when writes may fail, since a forced sign-out ends even if the stored session
      // could not be removed.
      if (!storageMayFail) expect({ seed, ...onPhone }).toEqual({ seed, token, profile });
    }
  },
);
