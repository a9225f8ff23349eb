import { randomUUID } from 'node:crypto';
import { io, type Socket } from 'socket.io-client';
import type { Ride } from '@/rides/record/ride';
import { startTestService } from '../testClient.ts';

const RIDER = '0901234567';
const BIKE_DRIVER = '0907654321';

const BEN_THANH = { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành, Quận 1' };
const AIRPORT = { lat: 10.8153, lng: 106.664, address: 'Ga quốc nội Tân Sơn Nhất' };
const MUSEUM = { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh' };

let service: Awaited<ReturnType<typeof startTestService>>;
const sockets: Socket[] = [];

beforeAll(async () => {
  for (const print of ['log', 'warn'] as const) jest.spyOn(console, print).mockImplementation(() => {});
  service = await startTestService();
});
beforeEach(() => service.reset());
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.close();
});
afterAll(() => service.stop());

/** A signed-in phone: its calls, and the events that it hears. */
async function phoneOf(role: 'rider' | 'driver', phone: string) {
  const token = await service.signIn(role, phone);
  const heard: { event: string; payload: Ride & { rideId?: string } }[] = [];
  const auth = { token, simulator: false, rideQualityVersion: 1 };
  const socket = io(service.origin, { transports: ['websocket'], auth, forceNew: true });
  sockets.push(socket);
  socket.onAny((event, payload) => heard.push({ event, payload }));
  await new Promise<void>((connected) => socket.once('connect', connected));

  const send = (method: string, path: string, body?: unknown, headers?: Record<string, string>) =>
    service.send(method, path, body, token, headers);
  async function ok(method: string, path: string, body?: unknown, headers?: Record<string, string>) {
    const answer = await send(method, path, body, headers);
    if (answer.status >= 300) throw new Error(`${method} ${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return answer.body;
  }
  /** The next event of this name, or the one that came since the last time. */
  async function hears(event: string) {
    for (let wait = 0; wait < 100; wait++) {
      const index = heard.findIndex((one) => one.event === event);
      if (index >= 0) return heard.splice(0, index + 1)[index].payload;
      await new Promise((done) => setTimeout(done, 10));
    }
    throw new Error(`${role} never heard ${event}, only ${heard.map((one) => one.event).join(', ')}`);
  }
  return { send, ok, hears, heard };
}
type Phone = Awaited<ReturnType<typeof phoneOf>>;

const position = ({ lat, lng }: { lat: number; lng: number }) => ({ lat, lng, accuracy: 8, sampledAt: Date.now() });

const goOnline = (driver: Phone, at = BEN_THANH) =>
  driver.ok('PATCH', '/drivers/me/online', { isOnline: true, lat: at.lat, lng: at.lng, resumeAfterDisconnect: false });

async function book(rider: Phone, changes: object = {}, key: string = randomUUID()) {
  const trip = { vehicleType: 'BIKE', pickup: BEN_THANH, dropoff: AIRPORT, ...changes };
  const { vehicleType, pickup, dropoff } = trip;
  const estimate = await rider.ok('POST', '/rides/estimate', { vehicleType, pickup, dropoff });
  const expectedTotalVnd = estimate.priceSummary.customerPaysTotalVnd;
  const booking = { paymentMethod: 'CASH', shareLiveLocation: true, expectedTotalVnd, ...trip };
  const { ride } = await rider.ok('POST', '/rides/', booking, { 'Idempotency-Key': key });
  return ride as Ride;
}

test('a ride from estimate to payment, seen by both sides', async () => {
  const rider = await phoneOf('rider', RIDER);
  const driver = await phoneOf('driver', BIKE_DRIVER);
  await goOnline(driver);
  const { id, priceSummary } = await book(rider);

  const offer = await driver.hears('ride:new');
  expect(offer).toMatchObject({ id, status: 'SEARCHING', driverId: null, source: 'NEARBY', priceSummary });
  const { driverId } = await driver.ok('POST', `/offers/${offer.offerId}/accept`);
  expect(await rider.hears('ride:updated')).toMatchObject({ status: 'ACCEPTED', driverId, driver: { id: driverId } });

  const far = { ...position(MUSEUM), confirmFarAway: false, pickupChangedAt: null };
  expect(await driver.send('POST', `/rides/${id}/arrived`, far)).toMatchObject({
    status: 409,
    body: { code: 'CONFIRM_FAR_FROM_PICKUP', error: 'Bạn đang cách điểm đón 1,0 km. Bạn vẫn muốn xác nhận đã tới?' },
  });
  await driver.ok('POST', `/rides/${id}/arrived`, { ...far, confirmFarAway: true });
  await driver.ok('POST', `/rides/${id}/start`, { pickupChangedAt: null });
  const expectedDestination = { lat: AIRPORT.lat, lng: AIRPORT.lng, changeCount: 0 };
  await driver.ok('POST', `/rides/${id}/arrived-dropoff`, {
    ...position(AIRPORT),
    confirmFarAway: false,
    expectedDestination,
  });
  await driver.ok('PUT', `/rides/${id}/pass-through-fees`, {
    lines: [],
    publishBankTransferTotal: false,
    publishPaymentSummary: true,
    allowPublishedFeeEdit: true,
  });
  const payment = { cashCollected: true, bankTransferReceived: false };
  const total = priceSummary?.customerPaysTotalVnd ?? 0;
  const wrongTotal = { ...payment, expectedTotalVnd: total - 1_000 };
  expect((await driver.send('POST', `/rides/${id}/complete`, wrongTotal)).body.code).toBe('RIDE_PAYMENT_TOTAL_CHANGED');
  await driver.ok('POST', `/rides/${id}/complete`, { ...payment, expectedTotalVnd: total });

  const seen: string[] = [];
  while (seen.at(-1) !== 'COMPLETED') seen.push((await rider.hears('ride:updated')).status);
  expect(seen).toEqual(['ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF', 'ARRIVED_DROPOFF', 'COMPLETED']);
  expect(await rider.ok('GET', '/rides/open')).toBeNull();
});
