import { expect, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { walletService } from './walletService';

test('two screens share one reading; one that can be given up is its own', async () => {
  const data = { role: 'rider', availableBalance: 120_000, entries: [{ id: '1' }, 'odd'], withdrawalMonth: [] };
  const server = scriptServer({ 'GET /wallet/referral-wallet': { data } });
  const [wallet] = await Promise.all([
    walletService.referralWallet(),
    walletService.referralWallet({ force: true }),
    walletService.referralWallet({ signal: new AbortController().signal }),
  ]);
  expect(wallet).toMatchObject({ availableBalance: 120_000, withdrawalsEnabled: false, withdrawalMonth: null });
  expect(wallet.entries).toHaveLength(1);
  expect(server.calls()).toHaveLength(2);
});

test('a wallet that does not say what can be spent is no wallet', async () => {
  scriptServer({ 'GET /wallet/referral-wallet': { data: { role: 'rider', availableBalance: '120000' } } });
  await expect(walletService.referralWallet()).rejects.toThrow('Chưa đọc được ví thưởng');
});
