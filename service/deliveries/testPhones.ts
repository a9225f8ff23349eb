// For tests: signed-in phones for parcels, and the requests that they send.
import { randomUUID } from 'node:crypto';
import type { CodStepKind } from '@/delivery/model/codRecords';
import type { CodIntentRequest } from '@/delivery/model/codRequests';
import { codRemaining } from '@/delivery/model/codRules';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { AIRPORT, BEN_THANH, connectPhone } from '../connectedPhones.ts';
import type { TestService } from '../testClient.ts';

const VERSION = { 'X-Delivery-Version': '4' };

/**
 * The default parcel. Tests name just what differs from it, and bookingOf lays those changes over
 * it.
 */
const PARCEL = {
  serviceLevel: 'INSTANT',
  pickup: BEN_THANH,
  dropoff: AIRPORT,
  weightKg: 1.5,
  feePayer: 'SENDER',
  allowBatch: false,
};
/**
 * Passed as changes to book. It replaces serviceLevel and allowBatch of PARCEL and adds
 * dimensions, while places, weight and payer stay as they are.
 */
export const SHARED = {
  serviceLevel: 'FOUR_HOUR',
  allowBatch: true,
  dimensions: { lengthCm: 30, widthCm: 20, heightCm: 10 },
};
/**
 * Kept apart from PARCEL because the request for an estimate goes out without contacts. The two
 * phone numbers are written in different forms, one with a leading 0 and one with +84.
 */
const CONTACTS = {
  sender: { name: 'Minh Anh', phone: '0901234567' },
  recipient: { name: 'Thu Hà', phone: '+84912345678' },
  description: 'Hộp bánh',
  note: '',
};

/** A phone that adds the version header to its calls under /deliveries. */
export async function connectDeliveryPhone(service: TestService, role: 'rider' | 'driver', phone: string) {
  const connected = await connectPhone(service, role, phone);
  // Wraps a sending function and keeps its answer type, so that it fits both send and ok. A path
  // '/estimate' becomes '/deliveries/estimate'. Headers of the caller are spread last and can
  // therefore replace the version.
  const withVersion =
    <Answer>(send: (method: string, path: string, body?: unknown, headers?: Record<string, string>) => Answer) =>
    (method: string, path: string, body?: unknown, headers = {}) =>
      send(method, `/deliveries${path}`, body, { ...VERSION, ...headers });
  // The plain send stays available next to call, for paths outside /deliveries; ok is replaced by
  // its wrapped form.
  return { ...connected, call: withVersion(connected.send), ok: withVersion(connected.ok) };
}
export type DeliveryPhone = Awaited<ReturnType<typeof connectDeliveryPhone>>;

/**
 * Asks for the estimate first, because a booking states the fee that the rider expects. Both
 * requests carry the same parcel, so the fee fits the booking. The changes replace whole top-level
 * keys.
 */
export async function bookingOf(rider: DeliveryPhone, changes: object = {}) {
  const parcel = { ...PARCEL, ...changes };
  const { feeVnd } = await rider.ok('POST', '/estimate', parcel);
  return { ...parcel, ...CONTACTS, expectedFeeVnd: feeVnd };
}
export const keyed = (key: string) => ({ 'Idempotency-Key': key });

/**
 * A new key for each call keeps two bookings of the same parcel apart. A test that wants to repeat
 * a booking takes bookingOf and keyed, and sends the same key twice.
 */
export async function book(rider: DeliveryPhone, changes: object = {}): Promise<DeliveryOrder> {
  return rider.ok('POST', '', await bookingOf(rider, changes), keyed(randomUUID()));
}

/** The command as an app sends it that has read this version of the order. */
export const commandOn = ({ version, runVersion }: DeliveryOrder, action: string, changes: object = {}) => ({
  action,
  cashCollected: false,
  reason: '',
  expectedVersion: version,
  ...(runVersion === null ? {} : { expectedRunVersion: runVersion }),
  key: randomUUID(),
  ...changes,
});

/** The driver's request for a money step. Without an amount, it is for all that is open. */
export function preparationOn(order: DeliveryOrder, kind: CodStepKind, amountVnd?: number): CodIntentRequest {
  const { version, runVersion, cod } = order;
  // An order without money for goods has nothing open, so the amount becomes 0 unless the test
  // gives one.
  const openVnd = cod ? codRemaining(kind, cod) : 0;
  // With 500,000 open, an amount of 200,000 is an exception; 500,000 or no amount is not.
  const exception = amountVnd !== undefined && amountVnd !== openVnd;
  return {
    kind,
    amountVnd: amountVnd ?? openVnd,
    exception,
    reason: exception || kind === 'REFUND' ? 'Trao một phần' : '',
    expectedVersion: version,
    expectedCodVersion: cod?.version ?? 0,
    ...(runVersion === null ? {} : { expectedRunVersion: runVersion }),
    key: randomUUID(),
  };
}

/** Sends a photo of money or of an incident. */
export async function sendPhoto({ origin }: TestService, { token }: { token: string }, orderId: string, kind: string) {
  // Uses fetch itself, as the body is a form. No Content-Type is set, because fetch must add it
  // together with the boundary of the parts.
  const form = new FormData();
  form.append('kind', kind);
  // The content is just four bytes long and is declared as image/jpeg.
  form.append('file', new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' }), 'photo.jpg');
  const headers = { ...VERSION, Authorization: `Bearer ${token}` };
  const answer = await fetch(`${origin}/deliveries/${orderId}/cod/evidence`, { method: 'POST', body: form, headers });
  // Refusals are returned as well, not thrown, so that tests can check their status.
  return { status: answer.status, body: await answer.json() };
}

export async function acceptFirst(driver: DeliveryPhone): Promise<DeliveryOrder> {
  // Reading the state also matches waiting orders to drivers, so an order booked just before can
  // appear here. At least one offer must be open, or offers[0].id throws.
  const { offers } = await driver.ok('GET', '/driver/state');
  return driver.ok('POST', `/offers/${offers[0].id}/accept`);
}
