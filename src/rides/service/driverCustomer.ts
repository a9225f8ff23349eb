import type { Ride, Time } from '../record/ride';

/** A rider in the driver's list of customers. */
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
  /**
   * What a press opens. "trip": the ride that this driver runs. "scheduled": the reservation that they hold. Any other
   * text: an offer of the ride. If missing, the ride cannot be opened.
   */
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
