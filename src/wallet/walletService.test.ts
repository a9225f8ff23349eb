/*
 * Feeds scripted server answers to the reward wallet read, pinning which flaws it tolerates and
 * which reject the call.
 */
import { expect, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { walletService } from './walletService';

// An object holding just an id still counts as a movement, so two entries become one; the array
// given as month reads as null.
test('missing fields count as empty, and a movement that cannot be read is left out', async () => {
  const data = { role: 'rider', availableBalance: 120_000, entries: [{ id: '1' }, 'odd'], withdrawalMonth: [] };
  scriptServer({ 'GET /wallet/referral-wallet': { data } });
  const wallet = await walletService.referralWallet();
  expect(wallet).toMatchObject({ availableBalance: 120_000, withdrawalsEnabled: false, withdrawalMonth: null });
  expect(wallet.entries).toHaveLength(1);
});

// The balance is present but as text: '120000' is not converted to a number.
test('a wallet that does not say what can be spent fails', async () => {
  scriptServer({ 'GET /wallet/referral-wallet': { data: { role: 'rider', availableBalance: '120000' } } });
  await expect(walletService.referralWallet()).rejects.toThrow('Chưa đọc được ví thưởng');
});
