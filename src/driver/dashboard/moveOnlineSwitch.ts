import {
  extractApiError,
  extractApiErrorCode,
  isApiConnectionError,
  isOutcomeUnknown,
  wasRefused,
} from '@/core/api/apiErrors';
import type { LocationFix } from '@/core/geo/locationFix';
import { DRIVER_LOCATION_MAX_AGE_MS } from '@/core/geo/locationFreshness';
import { runNetworkAction } from '@/core/network/networkAction';
import { canPresentPermissionPrompt } from '@/core/permissions/promptCooldown';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { ensureDriverLocation, explainMissingLocation } from '@/maps/location/ensureLocation';
import { getLocationBlockedReason } from '@/maps/location/locationAccess';
import { appState } from '@/platform/appState';
import type { DispatchOffer } from '@/rides/record/ride';
import { driverService } from '@/rides/service/driverService';
import { absenceSettled } from '../dispatch/absence';
import { useDriverStore } from '../dispatch/driverStore';
import type { DriverOnlineRecovery, SwitchOutcome } from '../dispatch/onlineRecovery';
import type { DriverRecord } from './driverRecord';
import { type OnlineRefusal, recordRefusal, serverRefusal } from './onlineRefusal';
import type { RunningRequest } from './useHomeRequest';

/** One move of the switch, by the driver or by the app (`byItself`), which only brings them back online. */
export interface SwitchMove {
  goesOnline: boolean;
  byItself: boolean;
  request: RunningRequest;
  record: DriverRecord;
  recovery: DriverOnlineRecovery;
  /** The home and the app are in front. */
  isInFront(): boolean;
  /** The phone's permissions have been explained. */
  hasIntroduced(): boolean;
  onPosition(fix: LocationFix): void;
  onRefused(refusal: OnlineRefusal): void;
}

/** `dropped`: the driver has turned to something else. */
export type MoveOutcome = SwitchOutcome | 'dropped';

/** Checks the record and the position, asks the server, and updates the record. Never fails. */
export async function moveOnlineSwitch(move: SwitchMove): Promise<MoveOutcome> {
  await absenceSettled(); // setting the driver offline after an absence would undo this move
  if (!isWanted(move)) return 'dropped';
  if (!move.goesOnline) return askServer(move, null);

  const objection = await checkRecord(move);
  if (objection) return objection;
  const place = await findPosition(move);
  if (typeof place === 'string') return place;
  move.onPosition(place);
  return askServer(move, place);
}

/** While another page is in front, the app brings nobody online by itself. */
const isWanted = ({ byItself, request, isInFront }: SwitchMove) => request.isWanted() && (!byItself || isInFront());

/** If the record forbids going online, it is read once more: the driver may have solved the problem. */
async function checkRecord(move: SwitchMove): Promise<MoveOutcome | null> {
  const { record, request, byItself, onRefused } = move;
  if (!recordRefusal(record.get(), byItself)) return null;
  const fresh = await driverService.getMe({ signal: request.signal }).catch(() => null);
  if (!isWanted(move)) return 'dropped';
  if (fresh) record.replace(fresh);

  const objection = recordRefusal(record.get(), byItself);
  if (!objection) return null;
  onRefused(objection.refusal);
  return 'stop';
}

/**
 * If the app acts by itself, it asks the driver only if the phone blocks the position. Without that question, it would
 * try for ever.
 */
async function findPosition(move: SwitchMove): Promise<LocationFix | MoveOutcome> {
  const { request, byItself, isInFront, hasIntroduced } = move;
  if (!hasIntroduced()) return 'dropped';
  const mayAsk = await canPresentPermissionPrompt('location');
  const shouldContinue = () => isWanted(move);
  const search = { maxAgeMs: DRIVER_LOCATION_MAX_AGE_MS, allowSimulatorFallback: true, shouldContinue };
  const mustAsk = !byItself || (await locationBlock()) !== null;
  const position = mustAsk ? ensureDriverLocation(shouldContinue, request.signal) : getCurrentCoords(search);
  const fix = await position.catch(() => null);
  if (!isWanted(move)) return 'dropped';
  if (fix) return appState() === 'active' ? fix : 'dropped';

  const blockedBy = mustAsk ? await locationBlock() : null;
  if (!isWanted(move)) return 'dropped';
  // If the app may not ask, the driver has closed a reminder seconds ago. Only a press of the switch is answered again.
  const isToldAlready = mayAsk || byItself;
  if (blockedBy && !isToldAlready) void explainMissingLocation(blockedBy, isInFront);
  return blockedBy ? 'stop' : 'retry';
}

const locationBlock = () => getLocationBlockedReason().catch(() => null);

/** An offer may cover the home before the answer comes. The answer counts nevertheless. */
async function askServer(move: SwitchMove, place: LocationFix | null): Promise<MoveOutcome> {
  const { goesOnline, byItself, request, record, recovery } = move;
  const { restoreOpenRide, subscribe, unsubscribe } = useDriverStore.getState();
  const before = record.get();
  request.keepAnswer();
  const ask = () =>
    driverService.setOnline(goesOnline, place, {
      signal: request.signal,
      resumeAfterDisconnect: byItself,
      seenAdminForcedOfflineAt: before?.adminForcedOfflineAt,
    });
  if (goesOnline) subscribe(); // an offer may come before the answer
  try {
    // Going offline waits some seconds for the connection, because the app does not try again by itself.
    const answer = await (goesOnline ? ask() : runNetworkAction(request.signal, ask));
    if (!request.isWanted()) return 'dropped';
    const { isOnline, autoAcceptEnabled, offers } = answer;
    recovery.observe(isOnline);
    record.change({ isOnline, autoAcceptEnabled, ...(isOnline && { adminForcedOfflineAt: null }) });
    takeOffers(goesOnline, offers);
    return 'success';
  } catch (error) {
    if (!request.isWanted()) return 'dropped';
    if (goesOnline && !before?.isOnline) unsubscribe();
    if (goesOnline && isApiConnectionError(error)) return 'retry';
    // An earlier request to go online may have arrived, although its answer did not.
    if (!goesOnline && !wasRefused(error)) record.change({ isOnline: true });
    // The driver may be offline now. Then no event tells them of a ride that the service has given to them.
    if (!goesOnline && isOutcomeUnknown(error)) void restoreOpenRide();

    const code = extractApiErrorCode(error);
    const text = extractApiError(error, 'Không đổi được trạng thái.');
    if (code === 'DRIVER_FORCED_OFFLINE') {
      recovery.observe(false, undefined, true);
      record.change({ isOnline: false });
      takeOffers(false, []);
    }
    move.onRefused(serverRefusal({ code, text, goesOnline, byItself }));
    return 'stop';
  }
}

function takeOffers(goesOnline: boolean, [first]: DispatchOffer[]): void {
  const { dismissRequest, ingestOffer, restoreOpenRide, scheduleOfferSyncBurst } = useDriverStore.getState();
  if (goesOnline) {
    if (first) ingestOffer(first);
    scheduleOfferSyncBurst();
  } else dismissRequest();
  void restoreOpenRide(); // the event of a ride that the service gave to the driver may have been lost
}
