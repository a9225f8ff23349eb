/*
 * Runs the social sign-in hook against a scripted server and a fake device, then checks the
 * requests, the session that is kept and the alert. `signInOn` renders `Entry`, which hands the
 * hook's result out through `latest`, waits for the capabilities and starts a Google sign-in. A
 * test therefore has to prepare its server, clipboard and session before that call. `beforeEach`
 * resets the shared store, device and app settings, because the tests change them.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, waitFor } from '@testing-library/react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { scriptServer } from '@/core/api/scriptedServer';
import { leaveScreen, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { shownAlert } from '@/platform/alert.fake';
import { appInfo } from '@/platform/appInfo';
import { readClipboard, setClipboard } from '@/platform/clipboard';
import { testDevice } from '@/platform/testDevice';
import { INVITE_CLIPBOARD_PREFIX } from '@/wallet/invite/inviteCodes';
import { readPendingReferral } from '@/wallet/invite/pendingReferral';
import { RIDER_SOCIAL_RETURN_URL } from './socialSettings';
import { useRiderSocialLogin } from './useRiderSocialLogin';

const profile = { id: 'mai', role: 'rider', phone: '' } as const;
const SESSION = { data: { token: 'social', profile, referralBinding: { ok: true, code: 'AN123' } } };
const CAPABILITIES = { data: { google: true, privacyVersion: '8', termsVersion: '9' } };
const START = { data: { attemptId: 'a1', authorizationUrl: 'https://provider.example' } };
/**
 * The id has to be the `a1` of `START`, since the hook parses the return address with the id that
 * the start has answered.
 */
const ANSWER = `${RIDER_SOCIAL_RETURN_URL}?attempt=a1&ticket=${'t'.repeat(43)}`;

/**
 * Overwritten on each render, because `login` closes over the capabilities of its own render. The
 * one from the first render would return without a request.
 */
let latest: ReturnType<typeof useRiderSocialLogin> | undefined;

function Entry({ mode }: { mode?: 'link' }) {
  latest = useRiderSocialLogin(mode);
  return null;
}

async function signInOn(mode?: 'link') {
  await render(
    <OnScreen>
      <Entry mode={mode} />
    </OnScreen>,
  );
  await waitFor(() => expect(latest?.capabilities).toBeTruthy());
  await act(async () => latest?.login('google'));
}

beforeEach(() => {
  // The fake clock still moves on with real time, so `waitFor` and the time limits in the hook
  // keep working.
  jest.useFakeTimers({ advanceTimers: true });
  testDevice.reset();
  testDevice.set('webSignInAnswer', ANSWER);
  appInfo.applicationId = 'com.kivra.rider';
  appInfo.settings.environment = undefined; // local builds never offer it
  useAuthStore.setState({ token: null, profile: null, role: 'rider' });
  setApiAuthToken(null);
});
afterEach(() => void jest.useRealTimers());

test('the invite on the clipboard is sent with the sign-in, and an exchange without an answer is sent again', async () => {
  const server = scriptServer({
    'GET /auth/social/capabilities': CAPABILITIES,
    'POST /auth/social/start': START,
    'POST /auth/social/exchange': ['lost', SESSION],
  });
  await setClipboard(`${INVITE_CLIPBOARD_PREFIX}AN123`);
  await signInOn();

  expect(useAuthStore.getState().token).toBe('social');
  const [start, ...exchanges] = server.requests.filter(({ call }) => /start|exchange/.test(call));
  expect(start.body).toMatchObject({ inviteCode: 'AN123', termsVersion: '9', acceptedTerms: true });
  // Comparing with a list of two also fixes the count: the lost exchange and one repeat with the
  // same body.
  expect(exchanges.map(({ body }) => body)).toEqual([exchanges[0].body, exchanges[0].body]);
  // Taking over the code empties the clipboard. The binding in the answer is `AN123` and not
  // `RETRY`, so the pending referral is cleared too.
  expect([await readClipboard(), await readPendingReferral()]).toEqual(['', null]);
});

test.each([
  [{ status: 409, data: { code: 'SOCIAL_ACCOUNT_LINK_REQUIRED' } }, /^Gmail đã có hồ sơ/, 2],
  [{ status: 400, data: { error: 'Lần đăng nhập này không hợp lệ.' } }, /^Lần đăng nhập này không hợp lệ/, 1],
  ['lost', /^Vui lòng thử lại\.$/, 1],
] as const)(
  'an exchange that ends with %j shows an alert, and the attempt is cancelled on the server',
  async (answer, text, buttons) => {
    const server = scriptServer({
      'GET /auth/social/capabilities': CAPABILITIES,
      'POST /auth/social/start': START,
      'POST /auth/social/exchange': answer,
    });
    await signInOn();
    expect(shownAlert()?.message).toMatch(text);
    expect(shownAlert()?.buttons).toHaveLength(buttons);
    expect(server.calls().at(-1)).toBe('POST /auth/social/cancel');
    expect(useAuthStore.getState().token).toBeNull();
  },
);

test('a rider who leaves the screen during the exchange is not signed in', async () => {
  const server = scriptServer({
    'GET /auth/social/capabilities': CAPABILITIES,
    'POST /auth/social/start': START,
    'POST /auth/social/exchange': async () => {
      // Leaving before the answer is returned makes the session arrive for a visit that has
      // already ended.
      await leaveScreen();
      return SESSION;
    },
  });
  await signInOn();
  expect(useAuthStore.getState().token).toBeNull();
  expect(shownAlert()).toBeNull();
  // Leaving cancels the attempt and empties `running`, so the `finally` of `login` must not send a
  // second cancel.
  expect(server.calls().filter((call) => call === 'POST /auth/social/cancel')).toHaveLength(1);
});

test('a signed-in rider links the account and stays signed in to their own', async () => {
  const server = scriptServer({
    'GET /auth/social/capabilities': CAPABILITIES,
    'POST /auth/social/link/start': START,
    'POST /auth/social/link/exchange': SESSION,
  });
  // Link mode needs a token. This one differs from the `social` in the answer, so a session
  // accepted by mistake would show.
  useAuthStore.setState({ token: 'own', profile: { ...profile, id: 'an' } });
  await signInOn('link');
  expect(shownAlert()?.title).toBe('Đã liên kết');
  expect(useAuthStore.getState().token).toBe('own');
  expect(server.calls()).toContain('POST /auth/social/link/exchange');
});
