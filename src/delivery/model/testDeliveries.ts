import type { CodIntent, CodState } from './codRecords';
import type { DeliveryOffer, DeliveryOrder, DeliveryRun } from './deliveryRecords';
import type { DeliveryCreateRequest } from './deliveryRequests';

/** For tests: an order that looks for a driver; the sender pays the fee of 32,000 dong. */
export const aDelivery = (order: Partial<DeliveryOrder> = {}): DeliveryOrder => ({
  id: '5e6f7a8b-0000-4000-8000-000000000000',
  version: 1,
  runId: null,
  runVersion: null,
  status: 'SEARCHING',
  serviceLevel: 'INSTANT',
  description: 'Hộp bánh trung thu',
  weightKg: 1.5,
  note: 'Hàng dễ vỡ',
  pickupAddress: '1 Lê Lợi, Phường Bến Nghé, Quận 1',
  pickupLat: 10.7769,
  pickupLng: 106.7009,
  dropoffAddress: '227 Nguyễn Văn Cừ, Quận 5',
  dropoffLat: 10.7626,
  dropoffLng: 106.6822,
  senderName: 'Nguyễn Thị Mai',
  senderPhone: '0912345678',
  recipientName: 'Trần Văn Hùng',
  recipientPhone: '0987654321',
  driverId: null,
  driver: null,
  driverLocation: null,
  feeVnd: 32_000,
  feePayer: 'SENDER',
  cashCollectedAt: null,
  cashRefundedAt: null,
  business: null,
  settlement: null,
  isShared: false,
  issueOpen: false,
  cod: null,
  events: [],
  pickupDueAt: null,
  deliveryDueAt: null,
  createdAt: '2026-01-31T01:30:00.000Z',
  ...order,
});

/** For tests: goods worth 500,000 dong, of which nothing is advanced yet. */
export const aCod = (cod: Partial<CodState> = {}): CodState => ({
  amountVnd: 500_000,
  advancedVnd: 0,
  collectedVnd: 0,
  refundedVnd: 0,
  outstandingVnd: 0,
  state: 'AWAITING_ADVANCE',
  version: 1,
  issueOpen: false,
  exceptionsReady: true,
  pending: null,
  instructions: {
    pickup: { paySenderVnd: 500_000 },
    dropoff: { collectCodVnd: 500_000, collectFeeVnd: 0, totalVnd: 500_000 },
    return: { recoverFromSenderVnd: 0, refundRecipientVnd: 0 },
  },
  entries: [],
  evidence: [],
  actualResolutions: [],
  ...cod,
});

/** For tests: the advance to the sender, prepared by the driver "driver-1". */
export const aCodIntent = (intent: Partial<CodIntent> = {}): CodIntent => ({
  id: 'intent-1',
  kind: 'ADVANCE',
  amountVnd: 500_000,
  recordedAmountVnd: null,
  actorRole: 'driver',
  actorId: 'driver-1',
  state: 'PREPARED',
  expiresAt: '2026-01-31T01:45:00.000Z',
  createdAt: '2026-01-31T01:30:00.000Z',
  ...intent,
});

/** For tests: a run with these orders, all before their pickup. */
export function aDeliveryRun(orders: DeliveryOrder[] = [aDelivery()], run: Partial<DeliveryRun> = {}): DeliveryRun {
  const stops = (['PICKUP', 'DROPOFF'] as const).flatMap((kind) =>
    orders.map(({ id }) => ({ id: `${kind}-${id}`, orderId: id, kind, completedAt: null, cancelledAt: null })),
  );
  return { id: 'run-1', version: 1, status: 'ACTIVE', orders, stops, currentStop: stops[0] ?? null, ...run };
}

/** For tests: a parcel offered to a driver who has none, for one minute. */
export const aDeliveryOffer = (offer: Partial<DeliveryOffer> = {}): DeliveryOffer => ({
  id: 'offer-1',
  runId: null,
  expiresAt: '2026-01-31T01:31:00.000Z',
  preview: null,
  order: {
    id: '5e6f7a8b-0000-4000-8000-000000000000',
    description: 'Hộp bánh trung thu',
    weightKg: 1.5,
    pickupAddress: '1 Lê Lợi, Phường Bến Nghé, Quận 1',
    dropoffAddress: '227 Nguyễn Văn Cừ, Quận 5',
    serviceLevel: 'INSTANT',
    pickupDueAt: null,
    distanceKm: 4.2,
    feeVnd: 32_000,
    feePayer: 'SENDER',
    amounts: { driverNetVnd: 25_600, platformFeeVnd: 4_800, taxVnd: 1_600 },
    cod: null,
  },
  ...offer,
});

/** For tests: the booking of a parcel with the same places and contacts as `aDelivery`. */
export function aDeliveryRequest(request: Partial<DeliveryCreateRequest> = {}): DeliveryCreateRequest {
  const order = aDelivery();
  return {
    serviceLevel: order.serviceLevel,
    pickup: { lat: order.pickupLat, lng: order.pickupLng, address: order.pickupAddress },
    dropoff: { lat: order.dropoffLat, lng: order.dropoffLng, address: order.dropoffAddress },
    weightKg: order.weightKg,
    feePayer: order.feePayer,
    allowBatch: false,
    sender: { name: order.senderName, phone: order.senderPhone },
    recipient: { name: order.recipientName, phone: order.recipientPhone },
    description: order.description,
    note: order.note,
    expectedFeeVnd: order.feeVnd,
    ...request,
  };
}
