/*
 * Runs lasting requests against a scripted server on fake time, to check when a lost upload is
 * repeated and when a change of account turns the outcome into a cancellation. The tests attach
 * `catch` at once and keep the error as a value, so it can be examined after the clock has moved.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { isCancel } from 'axios';
import { testDevice } from '@/platform/testDevice';
import { apiClient } from '../api/apiClient';
import { extractFormError } from '../api/apiErrors';
import { setApiAuthToken } from '../api/apiToken';
import { scriptServer } from '../api/scriptedServer';
import { lastingRequest, lastingUpload } from './lastingRequest';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});

test('a lost photo is sent once more, then the user reads that it has failed', async () => {
  const server = scriptServer({ 'POST /photos': 'lost' });
  const upload = lastingUpload((signal) => apiClient.post('/photos', {}, { signal })).catch((error) => error);
  // Each of the two tries may wait for the connection until its own 10-second deadline; 30 seconds
  // outlast both.
  await jest.advanceTimersByTimeAsync(30_000);
  expect(extractFormError(await upload, '')).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
  expect(server.calls()).toHaveLength(2);
});

test('a lost photo is not sent again under the next account', async () => {
  setApiAuthToken('first');
  const server = scriptServer({ 'POST /photos': 'lost' });
  // In the background the upload stops in `waitUntilAwake` between its two tries, which leaves
  // room to change the account there.
  testDevice.set('appState', 'background');
  const upload = lastingUpload((signal) => apiClient.post('/photos', {}, { signal })).catch((error) => error);
  await jest.advanceTimersByTimeAsync(30_000);
  setApiAuthToken('second');
  testDevice.set('appState', 'active');
  await jest.advanceTimersByTimeAsync(30_000);
  expect(extractFormError(await upload, '')).toBeNull();
  expect(server.calls()).toHaveLength(1);
});

test.each([{ data: {} }, { status: 503 }])(
  'a request counts as cancelled if another account has signed in before its answer',
  async (answer) => {
    setApiAuthToken('first');
    scriptServer({ 'POST /photos': { ...answer, afterMs: 5_000 } });
    // Only the session check in `finally` can end this request as cancelled. What it throws
    // replaces the answer as well as the 503 failure.
    const request = lastingRequest(() => apiClient.post('/photos')).catch((error) => error); // its signal is not passed on
    await jest.advanceTimersByTimeAsync(1_000);
    setApiAuthToken('second');
    await jest.advanceTimersByTimeAsync(30_000);
    expect(isCancel(await request)).toBe(true);
  },
);
