/*
 * Takes two drivers through top-ups in which one pays into the wallet of the other, against the
 * running service. The operator rejects the first request and approves the second, and the wallets
 * are compared before and after.
 */
import { serviceForTests } from './testClient.ts';

const [BIKE, CAR] = ['0907654321', '0907654322'];

const service = serviceForTests();

test('the money goes to the driver named in the transfer, not to the payer, and movements add up to the balance', async () => {
  const [bike, car] = [await service.signIn('driver', BIKE), await service.signIn('driver', CAR)];
  const walletOf = async (token: string) => {
    const { body: wallet } = await service.send('GET', '/wallet/me', undefined, token);
    const { body: movements } = await service.send(
      'GET',
      '/wallet/transactions?groupRideDeductions=1',
      undefined,
      token,
    );
    expect(movements.reduce((sum: number, { amount }: { amount: number }) => sum + amount, 0)).toBe(wallet.balance);
    return wallet;
  };
  // Starts the other driver in debt, so that the credit has to cross zero.
  await service.send('PATCH', `/__local/accounts/driver/${CAR}`, { walletBalance: -80_000 });
  const [payer, owing] = [await walletOf(bike), await walletOf(car)];
  const { bankName, accountNumber } = payer.payment;
  const file = (note: string, payForAnother: boolean) =>
    service.send(
      'POST',
      '/wallet/topup-requests',
      { amount: 100_000, note, payForAnother, bankTransfer: true, receivingAccount: { bankName, accountNumber } },
      bike,
    );
  const decide = (step: string) => service.send('POST', `/__local/topups/${BIKE}/play`, { as: 'operator', step });

  // The note names the other driver while `payForAnother` is false, so no driver fits.
  expect((await file(owing.topupTransferContent, false)).status).toBe(404);
  for (const step of ['reject', 'approve']) {
    expect((await file(owing.topupTransferContent, true)).body).toMatchObject({ status: 'PENDING' });
    await decide(step);
  }
  // Both requests are decided by now, so none is left to approve.
  expect((await decide('approve')).status).toBe(409);
  // -80 000 + 100 000 = 20 000: only the approved request counts. The list is empty because
  // requests are shown to their payer.
  expect(await walletOf(car)).toMatchObject({ balance: 20_000, requests: [] });
  const after = await walletOf(bike);
  expect([after.balance, after.requests.map(({ status }: { status: string }) => status)]).toEqual([
    payer.balance,
    ['APPROVED', 'REJECTED'],
  ]);
});
