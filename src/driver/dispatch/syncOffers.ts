import { logWarning } from '@/platform/log';
import type { DispatchOffer } from '@/rides/record/ride';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';
import { driverService } from '@/rides/service/driverService';
import type { Change, DispatchAccess, DispatchState } from './dispatchState';
import { shouldPollDriverOffers } from './offerPollRules';
import { blocksNearbyWhileActive } from './offerRules';
import { sortOffersFifo } from './offerTiming';
import { reconcileActiveRide } from './reconcileActiveRide';
import { promoteNextOffer, takeOffers } from './takeOffer';

const BURST_MS = [150, 500, 1_500, 3_500, 7_000];

/** For each running sync, the offers that have ended since it began. Its answer may still contain them. */
const runningSyncs = new Set<{ ended: Set<string> }>();
let burst: ReturnType<typeof setTimeout>[] = [];

/** Without an offer id, all offers of this ride have ended. */
export function noteOfferEnd(rideId: string, offerId?: string | null): void {
  for (const { ended } of runningSyncs) ended.add(offerId || rideId);
}

/** Drops the answers of running syncs, and cancels planned ones. */
export function endSyncs(): void {
  runningSyncs.clear();
  burst.forEach(clearTimeout);
  burst = [];
}

/** Reads the active ride and the open offers again. Never fails. */
export async function syncOffers(store: DispatchAccess): Promise<void> {
  const sync = { ended: new Set<string>() };
  runningSyncs.add(sync);
  try {
    await reconcileActiveRide(store);
    if (!runningSyncs.has(sync)) return;
    const known = store.get().offerCache;
    const answer = await driverService.fetchOpenOffers();
    if (!runningSyncs.has(sync)) return;
    const open = answer.filter(({ id, offerId }) => !sync.ended.has(id) && !(offerId && sync.ended.has(offerId)));
    store.set(withoutWithdrawnInvitations(store.get(), known, open));
    store.set(takeOpenOffers(store.get(), sortOffersFifo(open)));
  } catch (error) {
    if (runningSyncs.has(sync)) logWarning('driverStore', 'syncOffers failed', error);
  } finally {
    runningSyncs.delete(sync);
  }
}

function takeOpenOffers(state: DispatchState, offers: DispatchOffer[]): Change {
  const { activeRide } = state;
  if (!shouldPollDriverOffers(activeRide)) return {};
  const mayFollow = ({ source }: DispatchOffer) => source === 'RELAY' || source === 'OWNER';
  if (blocksNearbyWhileActive(activeRide)) return takeOffers(state, offers.filter(mayFollow));
  const taken = takeOffers(state, offers);
  return { ...taken, ...promoteNextOffer({ ...state, ...taken }) };
}

/** An invitation lasts for hours, and the event that somebody else took it may be lost. Other offers lapse in seconds. */
function withoutWithdrawnInvitations(
  state: DispatchState,
  known: Readonly<Record<string, DispatchOffer>>,
  open: readonly DispatchOffer[],
): Change {
  const { offerCache, incomingRequest, presentedOfferId } = state;
  const withdrawn = Object.values(offerCache)
    .filter((offer) => isScheduledInvitation(offer) && known[offer.id] === offer && offer.id !== presentedOfferId)
    .map(({ id }) => id)
    .filter((invitedId) => open.every(({ id }) => id !== invitedId));
  return {
    offerCache: Object.fromEntries(Object.entries(offerCache).filter(([id]) => !withdrawn.includes(id))),
    incomingRequest: incomingRequest && withdrawn.includes(incomingRequest.id) ? null : incomingRequest,
  };
}

/** Syncs a few times, at growing intervals. */
export function scheduleOfferSyncBurst(store: DispatchAccess): void {
  burst.forEach(clearTimeout);
  burst = BURST_MS.map((ms) => setTimeout(syncAndPromote, ms, store));
}

function syncAndPromote(store: DispatchAccess): void {
  void syncOffers(store);
  store.set(promoteNextOffer(store.get()));
}
