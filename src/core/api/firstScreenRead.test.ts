import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { askPlainly, type PlainAnswer } from '@/platform/plainRequest';
import { testDevice } from '@/platform/testDevice';
import { useNetworkNoticeStore } from '../network/networkNoticeStore';
import { apiClient } from './apiClient';
import { setApiAuthToken } from './apiToken';
import { readForFirstScreen } from './firstScreenRead';
import { scriptServer } from './scriptedServer';
import { serverNow } from './serverClock';
import { setUnauthorizedHandler } from './unauthorized';

jest.mock('@/platform/plainRequest', () => ({ askPlainly: jest.fn() }));

const ask = jest.mocked(askPlainly as NonNullable<typeof askPlainly>);
const signedOut = jest.fn();
const OPEN = 'GET /rides/open';
const answers = (answer: Partial<PlainAnswer>) =>
  ask.mockResolvedValue({ status: 200, statusText: '', isLate: false, headers: {}, text: '', ...answer });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  setApiAuthToken('token-1');
  setUnauthorizedHandler(signedOut);
  signedOut.mockClear();
});
afterEach(() => void jest.useRealTimers());

test('a browser asks without the client, which still learns what an answer tells it', async () => {
  const server = scriptServer({});
  answers({ text: '{"id":"ride-1"}', headers: { date: new Date(Date.now() + 90_000).toUTCString() } });
  expect(await readForFirstScreen('/rides/open')).toEqual({ id: 'ride-1' });
  expect(server.requests).toEqual([]);

  const [url, headers, timeoutMs] = ask.mock.calls[0];
  expect([new URL(url).pathname, timeoutMs]).toEqual(['/rides/open', 15_000]);
  expect(headers.get('authorization')).toBe('Bearer token-1');
  expect(serverNow() - Date.now()).toBeGreaterThan(85_000);

  answers({ text: '' }); // no ride
  expect(await readForFirstScreen('/rides/open')).toBe('');
});

test.each([
  ['busy', { status: 503 }],
  ['out of reach', { status: 0 }],
  ['silent', { status: 0, isLate: true }],
])('a server that is %s at first is asked again by the client, after the usual wait', async (_, failure) => {
  const server = scriptServer({ [OPEN]: { data: null } });
  answers(failure);
  const read = readForFirstScreen('/rides/open');
  await jest.advanceTimersByTimeAsync(350);
  expect(server.requests).toEqual([]);
  await jest.advanceTimersByTimeAsync(100);
  expect(await read).toBeNull();
  expect(server.requests).toMatchObject([{ headers: { authorization: 'Bearer token-1' } }]);
});

test('a request that was lost before another one got through says nothing about the connection', async () => {
  scriptServer({ 'GET /me': { data: {} }, [OPEN]: { data: null } });
  const notices = useNetworkNoticeStore.getState();
  notices.markFailure();
  ask.mockImplementation(async () => {
    await apiClient.get('/me');
    return { status: 0, statusText: '', isLate: true, headers: {}, text: '' };
  });
  const read = readForFirstScreen('/rides/open');
  await jest.advanceTimersByTimeAsync(100);
  expect(useNetworkNoticeStore.getState().incidentActive).toBe(false);
  await jest.advanceTimersByTimeAsync(400);
  expect(await read).toBeNull();
});

test('a refusal is that of the client: it signs out, and its caller reads what the server says', async () => {
  const server = scriptServer({});
  answers({ status: 401, text: '{"code":"SESSION_REPLACED"}' });
  await expect(readForFirstScreen('/rides/open')).rejects.toMatchObject({
    response: { status: 401, data: { code: 'SESSION_REPLACED' } },
  });
  expect(signedOut.mock.calls).toEqual([['SESSION_REPLACED']]);
  expect(server.requests).toEqual([]);
});
