import { vietnamDateKey } from '../src/core/text/vietnamDay.ts';
import { serviceForTests } from './testClient.ts';

const RIDER = '0901234567';
const DRIVER = '0907654321';

const service = serviceForTests();

test('rewards, entries and the balance add up, and withdrawals pay exactly the tax of the month', async () => {
  const rider = await service.signIn('rider', RIDER);
  await service.send('PATCH', `/__local/accounts/rider/${RIDER}`, { rewardBalance: 5_000_000 });
  const decide = (step: string) => service.send('POST', `/__local/withdrawals/${RIDER}/play`, { as: 'operator', step });
  const bank = { bankName: 'Vietcombank', bankAccount: '0071000123456', bankAccountHolder: 'NGUYỄN MINH ANH' };
  const withdraw = async (amount: number) =>
    (await service.send('POST', '/wallet/referral-withdrawals', { amount, ...bank }, rider)).status;
  const wallet = async () => {
    const { body } = await service.send('GET', '/wallet/referral-wallet', undefined, rider);
    const { body: rewards } = await service.send(
      'GET',
      '/wallet/referral-transactions?historyVersion=2',
      undefined,
      rider,
    );
    const parts = [
      ...rewards.items.map(({ netAmount }: { netAmount: number }) => netAmount),
      ...body.entries.map(({ amount }: { amount: number }) => amount),
    ];
    expect(parts.reduce((sum, amount) => sum + amount, 0)).toBe(body.totalBalance);
    const { paidAmount, pendingAmount, taxPaid, reservedTax } = body.withdrawalMonth;
    return [body.totalBalance, body.heldBalance, paidAmount, pendingAmount, taxPaid, reservedTax];
  };

  expect(await withdraw(1_500_000)).toBe(200);
  expect(await withdraw(600_000)).toBe(200);
  expect(await wallet()).toEqual([5_000_000, 2_310_000, 0, 2_100_000, 0, 210_000]);
  expect(await withdraw(2_600_000)).toBe(409); // enough for the amount, but not for the tax

  await decide('reject');
  expect(await wallet()).toEqual([5_000_000, 810_000, 0, 600_000, 0, 210_000]);
  await decide('pay'); // without the rejected withdrawal, the month is free of tax
  expect(await wallet()).toEqual([4_400_000, 0, 600_000, 0, 0, 0]);

  expect(await withdraw(1_400_000)).toBe(200);
  await decide('pay');
  expect(await wallet()).toEqual([2_800_000, 0, 2_000_000, 0, 200_000, 0]);
});

test('a driver’s earnings of a week are the sum of its rides', async () => {
  const driver = await service.signIn('driver', DRIVER);
  const earnings = async () => (await service.send('GET', EARNINGS, undefined, driver)).body;
  const before = await earnings();
  const [{ rideId }] = (await service.send('POST', '/__local/customers', { driver: DRIVER })).body;
  const play = (step: object) => service.send('POST', `/__local/rides/${rideId}/play`, { as: 'driver', ...step });
  await play({ step: 'accept', phone: DRIVER });
  for (const step of ['arrive', 'start', 'dropoff', 'complete']) await play({ step });

  const { body: ride } = await service.send('GET', `/rides/${rideId}`, undefined, driver);
  const { driverNetVnd } = ride.priceSummary;
  const { todayVnd, weekVnd, entries } = await earnings();
  expect(driverNetVnd).toBeGreaterThan(0);
  expect([todayVnd, weekVnd]).toEqual([before.todayVnd + driverNetVnd, before.weekVnd + driverNetVnd]);
  expect(entries[0]).toMatchObject({ id: rideId, kind: 'RIDE', amountVnd: driverNetVnd });
});

test('the driver gets a compensation for a cancelled ride, on the day of the ride', async () => {
  const driver = await service.signIn('driver', DRIVER);
  const { body: rideIds } = await service.send('POST', '/__local/past-rides', { kinds: ['cancelled'] });
  const { body: ride } = await service.send('GET', `/rides/${rideIds[0]}`, undefined, driver);
  const date = vietnamDateKey(Date.parse(ride.arrivedAt) + 60_000); // cancelled a minute after the arrival
  const { body } = await service.send('GET', `${EARNINGS}&date=${date}`, undefined, driver);
  expect(ride.driverCancelCompensation).toBeGreaterThan(0);
  const compensation = { id: ride.id, kind: 'CANCEL_COMPENSATION', amountVnd: ride.driverCancelCompensation };
  expect(body.entries).toContainEqual(expect.objectContaining(compensation));
});

const EARNINGS = '/drivers/me/earnings?page=1&basis=EVENT_DATE';

test.each(['MÃ CŨ', '../../ĐẦU', ''])('the invite code "%s" is refused for good', async (code) => {
  const rider = await service.signIn('rider', RIDER);
  const { status, body } = await service.send('POST', '/me/bind-referral', { code }, rider);
  expect([status, body.code]).toEqual([404, 'INVALID']);
});
