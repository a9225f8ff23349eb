import { isTrue, requiredText } from '@/core/api/readFields';
import { readCodInstructions, readCodState } from './codRecords';
import {
  allRows,
  ifReadable,
  latitude,
  longitude,
  name,
  number,
  orNull,
  readableRows,
  record,
  required,
  requiredRows,
  time,
  whole,
} from './strictReaders';

export type DeliveryStatus =
  | 'SEARCHING'
  | 'ACCEPTED' // the driver is on the way to the sender
  | 'ARRIVED_PICKUP'
  | 'PICKED_UP' // on the way to the recipient
  | 'ARRIVED_DROPOFF'
  | 'DELIVERED'
  | 'RETURNING' // on the way back to the sender
  | 'RETURNED'
  | 'CANCELLED'
  | 'EXCEPTION_CLOSED'; // an operator has settled what became of the parcel

export type DeliveryLevel = 'INSTANT' | 'FOUR_HOUR';

/** SENDER: in cash at the pickup. RECIPIENT: in cash at the drop-off. */
export type DeliveryFeePayer = 'SENDER' | 'RECIPIENT';

export type DeliveryDriverLocation = ReturnType<typeof readDriverLocation>;
const readDriverLocation = record({ lat: latitude, lng: longitude, observedAt: time });

/** What an operator has decided. */
export type DeliveryBusiness = ReturnType<typeof readBusiness>;
const readBusiness = record({
  /** Anything at all: nobody will ask for the fee. */
  freightWaiver: (value): unknown => value ?? null,
  /** Another kind than LOST_CONFIRMED: the parcel went to the operator. */
  custodyResolution: orNull(record({ kind: requiredText, reason: requiredText })),
});

/** A line of the timeline. */
export type DeliveryEvent = ReturnType<typeof readEvent>;
const readEvent = record({
  id: name,
  /** The status that the order had from then on. */
  toStatus: requiredText,
  createdAt: time,
  note: orNull(requiredText),
});

/** One parcel, as the server answers it. */
export type DeliveryOrder = ReturnType<typeof readDelivery>;
export const readDelivery = record({
  id: name,
  /** Grows with every change: an older copy never takes the place of a newer one. */
  version: whole,
  runId: orNull(name),
  runVersion: orNull(whole),
  /** A newer server may know more of them. */
  status: name<DeliveryStatus>,
  serviceLevel: name<DeliveryLevel>,

  description: requiredText,
  weightKg: number,
  note: requiredText,
  /** A parcel that cannot be handed over comes back here. */
  pickupAddress: requiredText,
  pickupLat: latitude,
  pickupLng: longitude,
  dropoffAddress: requiredText,
  dropoffLat: latitude,
  dropoffLng: longitude,
  senderName: requiredText,
  senderPhone: requiredText,
  recipientName: requiredText,
  recipientPhone: requiredText,

  driverId: orNull(name),
  driver: ifReadable(record({ name: requiredText, phone: requiredText })),
  driverLocation: ifReadable(readDriverLocation),

  feeVnd: whole,
  feePayer: name<DeliveryFeePayer>,
  cashCollectedAt: orNull(name),
  cashRefundedAt: orNull(name),
  business: orNull(readBusiness),
  /** What the driver has earned. */
  settlement: ifReadable(record({ driverNetVnd: whole, grossVnd: whole, reversedAt: orNull(requiredText) })),

  /** It shares its route with another order of the run. */
  isShared: isTrue,
  issueOpen: isTrue,
  /** Null: an order without cash on delivery. */
  cod: orNull(readCodState),
  events: readableRows(readEvent),
  /** Of a four-hour order. The second is known once the parcel is picked up. */
  pickupDueAt: orNull(requiredText),
  deliveryDueAt: orNull(requiredText),
  createdAt: requiredText,
});

export type DeliveryStopKind = 'PICKUP' | 'DROPOFF' | 'RETURN';

/** Neither completed nor cancelled: still to be done. */
export type DeliveryStop = ReturnType<typeof readStop>;
const readStop = record({
  id: name,
  orderId: name,
  kind: name<DeliveryStopKind>,
  completedAt: orNull(requiredText),
  cancelledAt: orNull(requiredText),
});

/** What one driver has to do for one parcel, or for two at once. */
export type DeliveryRun = ReturnType<typeof readDeliveryRun>;
export const readDeliveryRun = record({
  id: name,
  version: whole,
  /** ACTIVE while it is under way. */
  status: requiredText,
  orders: allRows(readDelivery),
  /** In the order in which the driver visits them. */
  stops: allRows(readStop),
  currentStop: orNull(readStop),
});

/** As much of a parcel as the driver may know before taking it. */
const readOfferedDelivery = record({
  id: name,
  description: requiredText,
  weightKg: number,
  pickupAddress: orNull(requiredText),
  dropoffAddress: orNull(requiredText),
  serviceLevel: name<DeliveryLevel>,
  pickupDueAt: orNull(requiredText),
  distanceKm: number,
  feeVnd: whole,
  feePayer: name<DeliveryFeePayer>,
  amounts: record({ driverNetVnd: whole, platformFeeVnd: whole, taxVnd: whole }),
  cod: orNull(record({ amountVnd: whole })),
});

export type DeliveryOffer = ReturnType<typeof readOffer>;
const readOffer = record({
  id: name,
  /** The driver's own run, which the parcel would join. */
  runId: orNull(name),
  expiresAt: time,
  /** What the parcel that joins costs the one under way. */
  preview: orNull(record({ extraDistanceKm: number, addedDelayMin: number })),
  order: readOfferedDelivery,
});

export type DeliveryDriverState = ReturnType<typeof readDeliveryDriverState>;
export const readDeliveryDriverState = record({
  /** The driver may carry parcels. */
  eligible: isTrue,
  /** The driver's own switch. */
  enabled: isTrue,
  offers: requiredRows(readOffer),
});

/** Null: the server does not say. */
const maybeTrue = (value: unknown): boolean | null => (typeof value === 'boolean' ? value : null);

const readLevelCapabilities = record({
  serviceLevel: name<DeliveryLevel>,
  available: maybeTrue,
  maxWeightKg: orNull(number),
  /** Orders of this level may share a route. */
  batchAvailable: isTrue,
});

const readCodCapabilities = record({
  ready: isTrue,
  riderEligible: isTrue,
  /** Whether a parcel of this level may be cash on delivery. */
  instant: isTrue,
  fourHour: isTrue,
  maxPerOrderVnd: orNull(whole),
});

/** What the service offers this account at the moment. */
export type DeliveryCapabilities = ReturnType<typeof readDeliveryCapabilities>;
export const readDeliveryCapabilities = record({
  /** False hides everything, also what is under way: an answer that does not say it plainly cannot be read. */
  ready: (value) => required(maybeTrue(value)),
  /** New orders are taken. */
  available: isTrue,
  maxWeightKg: orNull(number),
  supportReady: maybeTrue,
  levels: readableRows(readLevelCapabilities),
  cod: orNull(readCodCapabilities),
});

export type DeliveryQuote = ReturnType<typeof readDeliveryQuote>;
export const readDeliveryQuote = record({
  feeVnd: whole,
  distanceKm: number,
  durationMin: number,
  serviceLevel: name<DeliveryLevel>,
  /** Of a four-hour order. */
  pickupWithinMin: orNull(number),
  batchEligible: isTrue,
  cod: orNull(record({ instructions: readCodInstructions })),
});
