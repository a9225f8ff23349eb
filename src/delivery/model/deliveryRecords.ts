import type { LatLng } from '@/core/geo/geoMath';
import type { Time } from '@/rides/record/ride';
import type { CodState } from './codRecords';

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

/** One parcel, as the server answers it. */
export interface DeliveryOrder {
  id: string;
  /** Grows with every change: an older copy never takes the place of a newer one. */
  version: number;
  runId: string | null;
  runVersion: number | null;
  /** A newer server may know more of them. */
  status: DeliveryStatus;
  serviceLevel: DeliveryLevel;

  description: string;
  weightKg: number;
  note: string;
  /** A parcel that cannot be handed over comes back here. */
  pickupAddress: string;
  pickupLat: number;
  pickupLng: number;
  dropoffAddress: string;
  dropoffLat: number;
  dropoffLng: number;
  senderName: string;
  senderPhone: string;
  recipientName: string;
  recipientPhone: string;

  driverId: string | null;
  driver: { name: string; phone: string } | null;
  driverLocation: DeliveryDriverLocation | null;

  feeVnd: number;
  feePayer: DeliveryFeePayer;
  cashCollectedAt: Time | null;
  cashRefundedAt: Time | null;
  business: DeliveryBusiness | null;
  /** What the driver has earned. */
  settlement: { driverNetVnd: number; grossVnd: number; reversedAt: Time | null } | null;

  /** It shares its route with another order of the run. */
  isShared: boolean;
  issueOpen: boolean;
  /** Null: an order without cash on delivery. */
  cod: CodState | null;
  events: DeliveryEvent[];
  /** Of a four-hour order. The second is known once the parcel is picked up. */
  pickupDueAt: Time | null;
  deliveryDueAt: Time | null;
  createdAt: Time;
}

export interface DeliveryDriverLocation extends LatLng {
  observedAt: Time;
}

/** What an operator has decided. */
export interface DeliveryBusiness {
  /** Anything at all: nobody will ask for the fee. */
  freightWaiver: unknown;
  /** Another kind than LOST_CONFIRMED: the parcel went to the operator. */
  custodyResolution: { kind: string; reason: string } | null;
}

export interface DeliveryEvent {
  id: string;
  /** The status that the order had from then on. */
  toStatus: string;
  createdAt: Time;
  note: string | null;
}

/** What one driver has to do for one parcel, or for two at once. */
export interface DeliveryRun {
  id: string;
  version: number;
  /** ACTIVE while it is under way. */
  status: string;
  orders: DeliveryOrder[];
  /** In the order in which the driver visits them. */
  stops: DeliveryStop[];
  currentStop: DeliveryStop | null;
}

export type DeliveryStopKind = 'PICKUP' | 'DROPOFF' | 'RETURN';

/** Neither completed nor cancelled: still to be done. */
export interface DeliveryStop {
  id: string;
  orderId: string;
  kind: DeliveryStopKind;
  completedAt: Time | null;
  cancelledAt: Time | null;
}

export interface DeliveryOffer {
  id: string;
  /** The driver's own run, which the parcel would join. */
  runId: string | null;
  expiresAt: Time;
  /** What the parcel that joins costs the one under way. */
  preview: { extraDistanceKm: number; addedDelayMin: number } | null;
  order: OfferedDelivery;
}

/** As much of a parcel as the driver may know before taking it. */
export interface OfferedDelivery {
  id: string;
  description: string;
  weightKg: number;
  pickupAddress: string | null;
  dropoffAddress: string | null;
  serviceLevel: DeliveryLevel;
  pickupDueAt: Time | null;
  distanceKm: number;
  feeVnd: number;
  feePayer: DeliveryFeePayer;
  amounts: { driverNetVnd: number; platformFeeVnd: number; taxVnd: number };
  cod: { amountVnd: number } | null;
}

export interface DeliveryDriverState {
  /** The driver may carry parcels. */
  eligible: boolean;
  /** The driver's own switch. */
  enabled: boolean;
  offers: DeliveryOffer[];
}

/** What the service offers this account at the moment. */
export interface DeliveryCapabilities {
  /** False hides everything, also what is under way. */
  ready: boolean;
  /** New orders are taken. */
  available: boolean;
  maxWeightKg: number | null;
  /** Null: the server does not say. */
  supportReady: boolean | null;
  levels: DeliveryLevelCapabilities[];
  cod: DeliveryCodCapabilities | null;
}

export interface DeliveryLevelCapabilities {
  serviceLevel: DeliveryLevel;
  /** Null: the server does not say. */
  available: boolean | null;
  maxWeightKg: number | null;
  /** Orders of this level may share a route. */
  batchAvailable: boolean;
}

export interface DeliveryCodCapabilities {
  ready: boolean;
  riderEligible: boolean;
  /** Whether a parcel of this level may be cash on delivery. */
  instant: boolean;
  fourHour: boolean;
  maxPerOrderVnd: number | null;
}
