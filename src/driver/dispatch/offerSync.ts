import { logWarning } from '@/platform/log';
import type { DispatchOffer } from '@/rides/record/ride';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';
import { driverService } from '@/rides/service/driverService';
import { reconcileActiveRide } from './activeRide';
import { type DispatchAccess, leaving, without } from './dispatchState';
import { promoteNextIncomingIfIdle, takeInOffers } from './offerLanes';
import { shouldAbortSyncOffers, shouldBackfillRelayOnSync, shouldBlockSyncForPresentedOffer } from './offerRules';
import { sortOffersFifo } from './offerTiming';

const BURST_MS = [150, 500, 1_500, 3_500, 7_000];

/** Of each running sync, the offers that have ended since it began: its answer may still hold them. */
const runningSyncs = new Set<{ ended: Set<string> }>();
let burst: ReturnType<typeof setTimeout>[] = [];

/** Without an offer id, whatever was offered of this ride. */
export function noteOfferEnd(rideId: string, offerId?: string | null): void {
  for (const { ended } of runningSyncs) ended.add(offerId || rideId);
}

/** The driver takes no more offers, or has left: the answers of running syncs are dropped. */
export function endSyncs(): void {
  runningSyncs.clear();
  burst.forEach(clearTimeout);
  burst = [];
}

/** Reads the active ride and the open offers again. Never fails. */
export const syncOffers = (store: DispatchAccess) => async (): Promise<void> => {
  const sync = { ended: new Set<string>() };
  runningSyncs.add(sync);
  try {
    await reconcileActiveRide(store)();
    if (!runningSyncs.has(sync)) return;
    const known = store.get().offerCache;
    const answer = await driverService.fetchOpenOffers();
    if (!runningSyncs.has(sync)) return;
    const open = answer.filter(({ id, offerId }) => !sync.ended.has(id) && !(offerId && sync.ended.has(offerId)));
    forgetWithdrawnInvitations(store, known, open);
    takeIn(store, sortOffersFifo(open));
  } catch (error) {
    if (runningSyncs.has(sync)) logWarning('driverStore', 'syncOffers failed', error);
  } finally {
    runningSyncs.delete(sync);
  }
};

function takeIn(store: DispatchAccess, offers: DispatchOffer[]): void {
  const { activeRide, presentedOfferId } = store.get();
  if (shouldAbortSyncOffers(activeRide) || shouldBlockSyncForPresentedOffer(activeRide, presentedOfferId)) return;
  if (shouldBackfillRelayOnSync(activeRide)) {
    takeInOffers(
      store,
      offers.filter(({ source }) => source === 'RELAY' || source === 'OWNER'),
    );
  } else {
    takeInOffers(store, offers);
    promoteNextIncomingIfIdle(store)();
  }
}

/** Other offers lapse within seconds, invitations live for hours: somebody else may have taken them unheard. */
function forgetWithdrawnInvitations(
  { get, set }: DispatchAccess,
  known: Readonly<Record<string, DispatchOffer>>,
  open: readonly DispatchOffer[],
): void {
  const isOpen = (invitation: DispatchOffer) => open.some(({ id }) => id === invitation.id);
  for (const offer of Object.values(known).filter(isScheduledInvitation)) {
    const state = get();
    if (state.offerCache[offer.id] !== offer || state.presentedOfferId === offer.id || isOpen(offer)) continue;
    set({ offerCache: without(state.offerCache, offer.id), ...leaving(state, offer.id, ['incomingRequest']) });
  }
}

/** A few syncs, ever further apart. */
export const scheduleOfferSyncBurst = (store: DispatchAccess) => (): void => {
  burst.forEach(clearTimeout);
  burst = BURST_MS.map((ms) => setTimeout(syncAndPromote, ms, store));
};

function syncAndPromote(store: DispatchAccess): void {
  void syncOffers(store)();
  promoteNextIncomingIfIdle(store)();
}
