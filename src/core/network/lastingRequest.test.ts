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

test('a photo is sent once more, and its user reads of each one that does not arrive', async () => {
  const server = scriptServer({ 'POST /photos': 'lost' });
  const upload = lastingUpload((signal) => apiClient.post('/photos', {}, { signal })).catch((error) => error);
  await jest.advanceTimersByTimeAsync(30_000);
  expect(extractFormError(await upload, '')).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
  expect(server.calls()).toHaveLength(2);
});

test('a photo that did not arrive is not sent by whoever signs in next', async () => {
  setApiAuthToken('first');
  const server = scriptServer({ 'POST /photos': 'lost' });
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
  'what came of a request is of no concern to whoever signed in meanwhile',
  async (answer) => {
    setApiAuthToken('first');
    scriptServer({ 'POST /photos': { ...answer, afterMs: 5_000 } });
    const request = lastingRequest(() => apiClient.post('/photos')).catch((error) => error); // its signal is not passed on
    await jest.advanceTimersByTimeAsync(1_000);
    setApiAuthToken('second');
    await jest.advanceTimersByTimeAsync(30_000);
    expect(isCancel(await request)).toBe(true);
  },
);
