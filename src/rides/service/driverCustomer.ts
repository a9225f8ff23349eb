import type { Ride, Time } from '../record/ride';

/** A rider on the driver's board of customers. */
export interface DriverCustomer {
  id: string;
  rider: { id: string; name?: string | null; phone?: string | null };
  activeRide: DriverCustomerRide | null;
}

/** The rider's open ride as far as it concerns this driver. */
export interface DriverCustomerRide
  extends Pick<
    Ride,
    'id' | 'status' | 'driverId' | 'scheduledAt' | 'scheduledEligibilityWaiting' | 'scheduledContractWaiting'
  > {
  /** "trip": the driver runs it. "scheduled": they hold it. Any other text: it is offered to them. None: it stays shut. */
  tapMode?: string | null;
  offerId?: string | null;
  offerLive?: boolean | null;
  offerExpiresAt?: Time | null;
}

/** A fresh offer of a customer's ride to this driver. */
export interface CustomerOfferFocus {
  rideId: string;
  offerId: string;
  offerExpiresAt?: Time | null;
}
