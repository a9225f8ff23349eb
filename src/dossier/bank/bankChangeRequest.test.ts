/*
 * Loses the answer to the first request and checks both outcomes: a request that the server lists
 * is not sent twice, and one that it does not list is sent again.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { testDevice } from '@/platform/testDevice';
import { requestBankChange } from './bankChangeRequest';

const ASK = 'POST /drivers/me/profile-change-requests';
const LIST = 'GET /drivers/me/profile-change-requests';
const ACCOUNT = { bankName: 'ACB', bankAccount: '12345678', bankAccountHolder: 'TRAN VAN HUNG' };
const QR = '/uploads/qr.jpg';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});

const filed = { kind: 'PRIVATE_PROFILE', status: 'PENDING', requestedFields: [] };

test.each([
  ['that never arrived is sent again', [], 2],
  ['without an answer is found', [{ ...filed, payload: { privatePatch: { ...ACCOUNT, bankQr: QR } } }], 1],
])('a request %s', async (_, items, times) => {
  const server = scriptServer({ [ASK]: ['lost', { data: filed }], [LIST]: { data: { items } } });
  const request = requestBankChange(ACCOUNT, QR);
  // The request is not awaited before this, because its waits run on the fake timers and would
  // never end.
  await jest.advanceTimersByTimeAsync(30_000);
  await request;
  // The listed request matches in all four values, so one send is enough.
  expect(server.calls().filter((call) => call === ASK)).toHaveLength(times);
});
