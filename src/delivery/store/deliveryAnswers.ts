// Records of parcels are read strictly, where they come in: an order whose money or pending step cannot be read must not
// pass for one without. What only tells the past, such as a line of the timeline, is left out instead.
import { isTrue, requiredText } from '@/core/api/readFields';
import type { CodException } from '../model/codExceptionRecords';
import type {
  CodActualResolution,
  CodEntry,
  CodEvidence,
  CodInstructions,
  CodIntent,
  CodState,
  CodStepKind,
} from '../model/codRecords';
import type { CodDriverState } from '../model/codRequests';
import type {
  DeliveryBusiness,
  DeliveryCapabilities,
  DeliveryCodCapabilities,
  DeliveryDriverLocation,
  DeliveryDriverState,
  DeliveryEvent,
  DeliveryLevelCapabilities,
  DeliveryOffer,
  DeliveryOrder,
  DeliveryRun,
  DeliveryStop,
  OfferedDelivery,
} from '../model/deliveryRecords';
import type { DeliveryQuote } from '../model/deliveryRequests';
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

/**
 * All amounts in the three groups have to be readable. The reader serves both the money of an
 * order and that of a quote, so a change here affects booking as well as delivery.
 */
const instructions = record<CodInstructions>({
  pickup: record({ paySenderVnd: whole }),
  dropoff: record({ collectCodVnd: whole, collectFeeVnd: whole, totalVnd: whole }),
  return: record({ recoverFromSenderVnd: whole, refundRecipientVnd: whole }),
});

/**
 * Read on its own in the answer to a prepared step and, through `cod`, as the pending step of an
 * order. `amountVnd` has to be there, while `recordedAmountVnd` may be null. The two times stay
 * text, so code that compares them has to parse them first.
 */
export const readCodIntent = record<CodIntent>({
  id: name,
  kind: name,
  amountVnd: whole,
  recordedAmountVnd: orNull(whole),
  actorRole: name,
  actorId: name,
  state: name,
  expiresAt: requiredText, // one that is no time has passed
  createdAt: requiredText,
});

/**
 * Stands alone because evidence is also read outside an order. Inside `cod` it sits under
 * `readableRows`, so there a bad piece is left out and the order still reads.
 */
export const readCodEvidence = record<CodEvidence>({
  id: name,
  kind: requiredText,
  actorRole: requiredText,
  createdAt: requiredText,
  redactedAt: orNull(requiredText),
});

/**
 * The amounts, the version and the pending step decide what happens next, so a bad one fails the
 * whole order. The three lists only tell the past and lose just their bad rows. An entry without a
 * readable `createdAt`, for example, is missing from `entries` while `collectedVnd` stays as the
 * server sent it, so adding up the entries need not give the totals.
 */
const cod = record<CodState>({
  amountVnd: whole,
  advancedVnd: whole,
  collectedVnd: whole,
  refundedVnd: whole,
  outstandingVnd: whole,
  state: requiredText,
  version: whole,
  issueOpen: isTrue,
  exceptionsReady: isTrue,
  pending: orNull(readCodIntent),
  instructions,
  entries: readableRows(
    record<CodEntry>({ id: name, kind: name, amountVnd: whole, createdAt: time, reversesId: orNull(name) }),
  ),
  evidence: readableRows(readCodEvidence),
  actualResolutions: readableRows(
    record<CodActualResolution>({
      intentId: name,
      plannedAmountVnd: whole,
      actualAmountVnd: whole,
      createdAt: time,
    }),
  ),
});

/** Fails for an order that cannot be read, as all that follow do for theirs. */
export const readDelivery = record<DeliveryOrder>({
  id: name,
  version: whole,
  runId: orNull(name),
  runVersion: orNull(whole),
  status: name,
  serviceLevel: name,
  description: requiredText,
  weightKg: number,
  note: requiredText,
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
  driverLocation: ifReadable(record<DeliveryDriverLocation>({ lat: latitude, lng: longitude, observedAt: time })),
  feeVnd: whole,
  feePayer: name,
  cashCollectedAt: orNull(name),
  cashRefundedAt: orNull(name),
  business: orNull(
    record<DeliveryBusiness>({
      // Only a missing value is changed, to null. Anything else passes through with its shape
      // unchecked, so code that uses the waiver has to check it.
      freightWaiver: (value) => value ?? null,
      custodyResolution: orNull(record({ kind: requiredText, reason: requiredText })),
    }),
  ),
  settlement: ifReadable(record({ driverNetVnd: whole, grossVnd: whole, reversedAt: orNull(requiredText) })),
  isShared: isTrue,
  issueOpen: isTrue,
  cod: orNull(cod),
  events: readableRows(
    record<DeliveryEvent>({ id: name, toStatus: requiredText, createdAt: time, note: orNull(requiredText) }),
  ),
  pickupDueAt: orNull(requiredText),
  deliveryDueAt: orNull(requiredText),
  createdAt: requiredText,
});

/** What the server answers to a step with money that it has prepared. */
export const readCodPreparation = record({ intent: readCodIntent, order: readDelivery });

/**
 * Serves the list of stops and `currentStop` alike, so both copies of a stop follow the same
 * rules. The two times tell an open stop, which has neither, from one that is completed or
 * cancelled.
 */
const stop = record<DeliveryStop>({
  id: name,
  orderId: name,
  kind: name,
  completedAt: orNull(requiredText),
  cancelledAt: orNull(requiredText),
});

/**
 * Orders and stops use `allRows`, not `readableRows`: a driver who saw two of three parcels would
 * take the run for shorter than it is. One unreadable order therefore fails the whole run, and the
 * caller gets an error in place of a partial run.
 */
export const readDeliveryRun = record<DeliveryRun>({
  id: name,
  version: whole,
  status: requiredText,
  orders: allRows(readDelivery),
  stops: allRows(stop),
  currentStop: orNull(stop),
});

/**
 * An offered order is read with fewer fields than `readDelivery` asks for, and its addresses may
 * be null, so it cannot stand in for a full order. `expiresAt` uses `time`, unlike the due times,
 * because an offer without a usable end could not be closed when it runs out.
 */
const offer = record<DeliveryOffer>({
  id: name,
  runId: orNull(name),
  expiresAt: time,
  preview: orNull(record({ extraDistanceKm: number, addedDelayMin: number })),
  order: record<OfferedDelivery>({
    id: name,
    description: requiredText,
    weightKg: number,
    pickupAddress: orNull(requiredText),
    dropoffAddress: orNull(requiredText),
    serviceLevel: name,
    pickupDueAt: orNull(requiredText),
    distanceKm: number,
    feeVnd: whole,
    feePayer: name,
    amounts: record({ driverNetVnd: whole, platformFeeVnd: whole, taxVnd: whole }),
    cod: orNull(record({ amountVnd: whole })),
  }),
});

/**
 * The list of offers has to be present. An answer without it says nothing about offers and must
 * not pass for an empty list.
 */
export const readDeliveryDriverState = record<DeliveryDriverState>({
  eligible: isTrue,
  enabled: isTrue,
  offers: requiredRows(offer),
});

/**
 * Keeps three answers apart: true, false and not known. The text "true" or the number 1 becomes
 * null, where `isTrue` has no room for a third answer.
 */
const maybeTrue = (value: unknown) => (typeof value === 'boolean' ? value : null);

/**
 * The flags differ in strictness. `ready` has to be a real boolean, `supportReady` and a level's
 * `available` may stay null for not known, and a level that cannot be read is dropped without
 * failing the others.
 */
export const readDeliveryCapabilities = record<DeliveryCapabilities>({
  ready: (value) => required(maybeTrue(value)), // without parcels, those under way go: only a plain word says so
  available: isTrue,
  maxWeightKg: orNull(number),
  supportReady: maybeTrue,
  levels: readableRows(
    record<DeliveryLevelCapabilities>({
      serviceLevel: name,
      available: maybeTrue,
      maxWeightKg: orNull(number),
      batchAvailable: isTrue,
    }),
  ),
  cod: orNull(
    record<DeliveryCodCapabilities>({
      ready: isTrue,
      riderEligible: isTrue,
      instant: isTrue,
      fourHour: isTrue,
      maxPerOrderVnd: orNull(whole),
    }),
  ),
});

/**
 * The money part of a quote holds only the instructions, because no order exists yet that could
 * have a state or entries.
 */
export const readDeliveryQuote = record<DeliveryQuote>({
  feeVnd: whole,
  distanceKm: number,
  durationMin: number,
  serviceLevel: name,
  pickupWithinMin: orNull(number),
  batchEligible: isTrue,
  cod: orNull(record({ instructions })),
});

/**
 * The four amounts are taken as the server gives them. Nothing here checks that the available cash
 * fits the budget less what is reserved.
 */
export const readCodDriverState = record<CodDriverState>({
  eligible: isTrue,
  enabled: isTrue,
  cashBudgetVnd: whole,
  reservedVnd: whole,
  availableCashVnd: whole,
  outstandingVnd: whole,
  issueOpen: isTrue,
});

/**
 * The type arguments in `name<CodStepKind>` and in `resolution` exist only for the compiler. At
 * run time a value outside those types is not caught by them, so code that switches on these
 * fields needs a branch for values it does not know. The three amounts may each be null on their
 * own.
 */
export const readCodException = record<CodException>({
  id: name,
  category: name,
  state: name,
  createdAt: requiredText,
  actorRole: requiredText,
  moneyStep: orNull(name<CodStepKind>),
  counterparty: name,
  handover: name,
  principalVnd: orNull(whole),
  freightVnd: orNull(whole),
  extraVnd: orNull(whole),
  reason: requiredText,
  reviewNote: requiredText,
  resolution: orNull(name<NonNullable<CodException['resolution']>>),
  evidenceIds: readableRows(name),
  reviewEvidenceIds: readableRows(name),
});
