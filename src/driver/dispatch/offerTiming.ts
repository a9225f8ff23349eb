import { serverNow } from '@/core/api/serverClock';
import type { DispatchOffer, Ride } from '@/rides/record/ride';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';

/** If the server names no end, an offer lapses this long after it was shown. */
export const NEARBY_OFFER_TIMEOUT_SEC = 10;
export const RELAY_OFFER_TIMEOUT_SEC = 20;
const SCHEDULED_OFFER_TIMEOUT_SEC = 12;
const INVITATION_ENDS_BEFORE_PICKUP_MS = 1_800_000;

/** Before another offer replaces the one on screen, this much time passes. */
export const OFFER_SKIP_NAV_SETTLE_MS = 280;
/** For this long after a skip, no notice says that the offer has ended. */
export const SELF_SKIP_ALERT_SUPPRESS_MS = 5_000;

/** Whole seconds until the offer lapses, never negative. `shownAt` and `now` are moments of `serverNow`. */
export function offerSecondsLeft(offer: DispatchOffer, shownAt?: number, now = serverNow()): number {
  const leftMs = deadlineMs(offer, shownAt ?? now) - now;
  return leftMs > 0 ? Math.ceil(leftMs / 1_000) : 0;
}

/** NaN for an invitation without any time. */
function deadlineMs(offer: DispatchOffer, shownAt: number): number {
  const expiresAt = expiryMs(offer);
  if (!Number.isNaN(expiresAt)) return expiresAt;
  if (isScheduledInvitation(offer)) return Date.parse(offer.scheduledAt ?? '') - INVITATION_ENDS_BEFORE_PICKUP_MS;
  return shownAt + windowSec(offer) * 1_000;
}

const expiryMs = ({ offerExpiresAt }: DispatchOffer) => Date.parse(offerExpiresAt ?? '');

function windowSec({ source, scheduledAt }: DispatchOffer): number {
  if (source === 'RELAY') return RELAY_OFFER_TIMEOUT_SEC;
  return scheduledAt ? SCHEDULED_OFFER_TIMEOUT_SEC : NEARBY_OFFER_TIMEOUT_SEC;
}

/** Whether the ride is an offer with a countdown. */
export function hasTimedDispatchOffer(
  ride: Pick<Ride, 'status' | 'scheduledAt' | 'source' | 'offerId'>,
  offerId?: string | null,
): boolean {
  if (ride.status !== 'SEARCHING') return false;
  if (!ride.scheduledAt) return true;
  const isOffered = ride.offerId || offerId || ride.source === 'NEARBY' || ride.source === 'RELAY';
  return ride.source !== 'OWNER' && Boolean(isOffered);
}

/** Whether the record can still be offered: a search or an invitation that no driver holds. */
export const isOpenOffer = (offer: DispatchOffer): boolean =>
  offer.status === 'SEARCHING' ? !isOfferOver(offer) : isScheduledInvitation(offer);

/** Whether the offer to this driver is over although the search goes on. */
export const isOfferOver = ({ status, activityStatus }: Pick<Ride, 'status' | 'activityStatus'>): boolean =>
  status === 'SEARCHING' && ENDS_OF_AN_OFFER.some((end) => end === activityStatus);

const ENDS_OF_AN_OFFER = ['DECLINED', 'TAKEN', 'CANCELLED', 'EXPIRED'];

/** The offer to show next: the one that lapses first. */
export function pickNextQueuedOffer(offers: Readonly<Record<string, DispatchOffer>>): DispatchOffer | null {
  const now = serverNow();
  const open = Object.values(offers).filter((offer) => isOpenOffer(offer) && offerSecondsLeft(offer, now, now) > 0);
  const [next] = open.sort((a, b) => deadlineMs(a, now) - deadlineMs(b, now));
  return next ?? null;
}

/** Offers that lapse first come first, those without an end last. */
export const sortOffersFifo = <Offer extends DispatchOffer>(offers: readonly Offer[]): Offer[] =>
  [...offers].sort((a, b) => orderOf(a) - orderOf(b));

const orderOf = (offer: DispatchOffer) => {
  const expiresAt = expiryMs(offer);
  return Number.isNaN(expiresAt) ? Number.MAX_VALUE : expiresAt;
};
