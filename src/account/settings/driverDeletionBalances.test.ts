import { expect, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { deletionBalancesNeedResolution, readDriverDeletionBalances } from './driverDeletionBalances';

const { signal } = new AbortController();
const settled = { balance: 0, total: 0, held: 0, available: 0 };

const read = (of: Partial<Record<keyof typeof settled, unknown>>, owner: object = {}) => {
  const { balance, total, held, available } = { ...settled, ...of };
  const wallet = { actorType: 'DRIVER', balance, ...owner };
  const rewards = { role: 'driver', totalBalance: total, heldBalance: held, availableBalance: available };
  scriptServer({ 'GET /wallet/me': { data: wallet }, 'GET /wallet/referral-wallet': { data: rewards } });
  return readDriverDeletionBalances(signal);
};

test.each([
  ['nothing', {}, false],
  ['texts of nothing', { balance: ' 0 ', total: '0.0' }, false],
  ['one dong', { balance: 1 }, true],
  ['a debt', { balance: '-100000' }, true],
  ['a payout on its way', { total: 500, held: 500 }, true],
  ['more promised than there is', { total: 0, held: 500 }, true],
])('%s in the wallets', async (_, of, isBlocked) => {
  expect(deletionBalancesNeedResolution(await read(of))).toBe(isBlocked);
});

test.each([
  ['an exponent', { balance: '1e3' }],
  ['no amount', { balance: null }],
  ['no number', { total: Number.NaN }],
  ['a negative hold', { held: -1 }],
  ['parts that do not add up', { total: 500, available: 400 }],
])('%s is no balance', async (_, of) => {
  await expect(read(of)).rejects.toThrow();
});

test('a wallet of another role is refused', async () => {
  await expect(read({}, { actorType: 'RIDER' })).rejects.toThrow();
});
