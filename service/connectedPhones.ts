// For tests: signed-in phones with an open connection, and a ride between two of them.
import { randomUUID } from 'node:crypto';
import { io, type Socket } from 'socket.io-client';
import { until } from '@/core/api/until';
import type { Ride } from '@/rides/record/ride';
import type { TestService } from './testClient.ts';

export const BEN_THANH = { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành, Quận 1' };
export const AIRPORT = { lat: 10.8153, lng: 106.664, address: 'Ga quốc nội Tân Sơn Nhất' };

/**
 * Shared by all phones that a test file connects, so that closePhones can find them without being
 * handed any.
 */
const sockets: Socket[] = [];

export function closePhones() {
  // splice(0) empties the list while handing over its sockets, so a second call does not close
  // them again.
  for (const socket of sockets.splice(0)) socket.close();
}

/** A signed-in phone: its calls, and the events that it receives. */
export async function connectPhone(service: TestService, role: 'rider' | 'driver', phone: string) {
  const token = await service.signIn(role, phone);
  // biome-ignore lint/suspicious/noExplicitAny: each test knows what it waits for.
  const events: { event: string; payload: any }[] = [];
  const auth = { token, simulator: false, rideQualityVersion: 1, deliveryVersion: 4 };
  // forceNew gives this phone a connection of its own, so phones in one test do not share one.
  const socket = io(service.origin, { transports: ['websocket'], auth, forceNew: true });
  sockets.push(socket);
  // Listening starts before the wait for the connection, otherwise events sent right after
  // connecting could be missed.
  socket.onAny((event, payload) => events.push({ event, payload }));
  await until(() => socket.connected);

  const send = (method: string, path: string, body?: unknown, headers?: Record<string, string>) =>
    service.send(method, path, body, token, headers);
  // For calls that must succeed: a status of 300 or more throws with the answer in the message.
  // Tests that expect a refusal use send, which returns the answer as it is.
  async function ok(method: string, path: string, body?: unknown, headers?: Record<string, string>) {
    const answer = await send(method, path, body, headers);
    if (answer.status >= 300) throw new Error(`${method} ${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return answer.body;
  }
  /** The first event of this name after the one returned last. Waits for it if it has not come yet. */
  async function nextEvent(event: string) {
    // Looks up to 100 times with 10 ms between, so it gives up after about a second.
    for (let wait = 0; wait < 100; wait++) {
      const index = events.findIndex((one) => one.event === event);
      // Removes the found event and those before it. With A1, B, A2 received, nextEvent('B')
      // returns B and drops A1, and nextEvent('A') then returns A2. Tests must therefore ask for
      // events in the order in which they arrive.
      if (index >= 0) return events.splice(0, index + 1)[index].payload;
      await new Promise((done) => setTimeout(done, 10));
    }
    throw new Error(`${role} never got ${event}, only ${events.map((one) => one.event).join(', ')}`);
  }
  return { token, send, ok, nextEvent, events };
}
export type ConnectedPhone = Awaited<ReturnType<typeof connectPhone>>;

/**
 * Each call makes a new booking, because the key is random by default. Pass the same key twice to
 * repeat a booking.
 */
export async function book(rider: ConnectedPhone, changes: object = {}, key: string = randomUUID()) {
  const trip = { vehicleType: 'BIKE', pickup: BEN_THANH, dropoff: AIRPORT, intermediateDestination: null, ...changes };
  const { vehicleType, pickup, dropoff, intermediateDestination } = trip;
  const route = { pickup, dropoff, intermediateDestination };
  const estimate = await rider.ok('POST', '/rides/estimate', { vehicleType, ...route });
  const expectedTotalVnd = estimate.priceSummary.customerPaysTotalVnd;
  // The total comes from the estimate just made. `trip` is spread last, so `changes` can also
  // replace the payment method or the expected total, which the estimate does not receive.
  const booking = { paymentMethod: 'CASH', shareLiveLocation: true, expectedTotalVnd, ...trip };
  const { ride } = await rider.ok('POST', '/rides/', booking, { 'Idempotency-Key': key });
  return ride as Ride;
}
