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
  /** Any value except null means that the fee is waived. */
  freightWaiver: (value): unknown => value ?? null,
  /** What became of a parcel that was not delivered. LOST_CONFIRMED: it is lost. Any other kind: an operator has it. */
  custodyResolution: orNull(record({ kind: requiredText, reason: requiredText })),
});

/** One line of the order's timeline. */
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
  /** Rises with every change. An older copy never replaces a newer one. */
  version: whole,
  runId: orNull(name),
  runVersion: orNull(whole),
  /** A newer server may send other values. */
  status: name<DeliveryStatus>,
  serviceLevel: name<DeliveryLevel>,

  description: requiredText,
  weightKg: number,
  note: requiredText,
  /** A parcel that cannot be delivered is returned to this address. */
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
  /** The driver's income from this order. */
  settlement: ifReadable(record({ driverNetVnd: whole, grossVnd: whole, reversedAt: orNull(requiredText) })),

  /** The parcel shares its route with another order of the run. */
  isShared: isTrue,
  issueOpen: isTrue,
  /** Null for an order without cash on delivery. */
  cod: orNull(readCodState),
  events: readableRows(readEvent),
  /** Deadlines of a four-hour order. The one for the delivery is set at the pickup. */
  pickupDueAt: orNull(requiredText),
  deliveryDueAt: orNull(requiredText),
  createdAt: requiredText,
});

export type DeliveryStopKind = 'PICKUP' | 'DROPOFF' | 'RETURN';

/** A stop that is neither completed nor cancelled is still to be done. */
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

/** The part of an order that a driver sees before they accept it. */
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
  /** What the parcel adds to the run: the detour, and the delay for the parcel already under way. */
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

/** Null if the server does not say. */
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
  /** False hides all parcels, even those under way. So an answer without a plain true or false counts as unreadable. */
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
  /** Only for a four-hour order. */
  pickupWithinMin: orNull(number),
  batchEligible: isTrue,
  cod: orNull(record({ instructions: readCodInstructions })),
});
