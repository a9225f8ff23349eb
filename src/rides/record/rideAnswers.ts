import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { LatLng } from '@/core/geo/geoMath';
import type { VehicleType } from '../vehicles/vehicleKeys';
import type { Companion } from './bookingTypes';
import type { DropoffChange, Ride, Time } from './ride';

/** The rider's position as far as the driver may see it. */
export interface RiderLocationState {
  location: (LatLng & { observedAt?: Time | null }) | null;
  /** When the driver last asked for the position. Also identifies that request. */
  requestedAt: string | null;
}

/** The account that a ride is paid to by transfer. */
export interface RideBankTransferDetails {
  qrAvailable: boolean;
  bankName: string;
  bankAccount: string;
  bankAccountHolder: string;
}

export interface RideHistoryQuery {
  filter?: 'ALL' | 'SCHEDULED_OPEN' | 'IN_PROGRESS';
  take: number;
  cursor?: string | null;
  /** The period begins with `from` and ends just before `to`. */
  from?: Time;
  to?: Time;
}

export interface RideHistoryPage {
  rides: Ride[];
  nextCursor: string | null;
}

/** The contract between carrier, passenger and driver, as the server keeps it. Any field may be missing. */
export interface RideTransportContract {
  contractCode?: string | null;
  revision?: number | string | null;
  /** ACCEPTED, AMENDED, COMPLETED, CANCELLED; anything else is not concluded yet. */
  status?: string | null;
  schema?: string | null;
  proposedAt?: Time | null;
  acceptedAt?: Time | null;
  completedAt?: Time | null;
  createdAt?: Time | null;
  cancellation?: { reason?: string | null } | null;
  /** Rebuilt from the stored data of an older ride. */
  legacyReconstructed?: boolean | null;
  carrier?: {
    name?: string | null;
    address?: string | null;
    phone?: string | null;
    taxCode?: string | null;
    representative?: string | null;
    representativeId?: string | null;
    frameworkContractCode?: string | null;
    frameworkContractDate?: Time | null;
  } | null;
  passenger?: {
    name?: string | null;
    phone?: string | null;
    identityNumber?: string | null;
    address?: string | null;
    passengerCount?: number | null;
  } | null;
  passengerList?: Companion[] | null;
  itinerary?: {
    pickupAddress?: string | null;
    intermediateDestinationAddress?: string | null;
    dropoffAddress?: string | null;
    dropoffChangeHistory?: DropoffChange[] | null;
    distanceKm?: number | null;
    scheduledAt?: Time | null;
    durationMin?: number | null;
    expectedStartAt?: Time | null;
    expectedEndAt?: Time | null;
    actualStartAt?: Time | null;
    actualEndAt?: Time | null;
  } | null;
  driver?: {
    name?: string | null;
    phone?: string | null;
    licenseNumber?: string | null;
    vehicleType?: VehicleType | null;
    licensePlate?: string | null;
  } | null;
  vehicle?: {
    type?: VehicleType | null;
    licensePlate?: string | null;
    brand?: string | null;
    model?: string | null;
    color?: string | null;
    manufactureYear?: number | null;
    seatCount?: number | null;
  } | null;
  payment?: {
    method?: PaymentMethod | 'WALLET' | null;
    fareAmount?: number | null;
    discountAmount?: number | null;
    dropoffChangeCount?: number | null;
    referralWalletAmount?: number | null;
    cashAmount?: number | null;
    contractValue?: number | null;
    vatIncluded?: boolean | null;
    includedVatPercent?: number | null;
    includedVatAmount?: number | null;
    priceSummary?: {
      routeFareListVnd?: number | null;
      routeFareAmountVnd?: number | null;
      dropoffChangeFeeTotalVnd?: number | null;
      otherFeesVnd?: number | null;
      displayFees?: { label: string; amountVnd?: number | null }[] | null;
    } | null;
  } | null;
  terms?: string[] | null;
  responsibilities?: {
    passenger?: string | null;
    driver?: string | null;
    carrier?: string | null;
    complaintChannel?: string | null;
    compensation?: string | null;
  } | null;
}
