import { extractApiError, extractApiErrorCode } from '@/core/api/apiErrors';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { LocationFix } from '@/core/geo/locationFix';
import { isUsableDriverLocation } from '@/core/geo/locationFreshness';
import { canPresentPermissionPrompt } from '@/core/permissions/promptCooldown';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { ensureDriverLocation, explainMissingLocation } from '@/maps/location/ensureLocation';
import { getLocationBlockedReason } from '@/maps/location/locationAccess';
import { appState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import { hasPendingIntermediateDestination, intermediatePoint } from '@/rides/record/rideStops';
import { rideService } from '@/rides/service/rideService';
import type { OpenedRide } from '../screen/openedRide';
import { askAboutRide } from './askAboutRide';
import { hasMovedOn, startStepVisit, takeStep } from './rideSteps';

/**
 * The driver has reached the next point of the ride. If they are far away from it, the server asks whether they are sure.
 * `confirmed` is the position for which they have said yes.
 */
export function arriveWithLocation(opened: OpenedRide, confirmed: LocationFix | null = null): Promise<boolean> {
  let position: LocationFix | null = null;
  const send = async (ride: Ride) => {
    const isRecent = isUsableDriverLocation(confirmed, isSimulatorRuntime());
    position = isRecent ? confirmed : await positionAt(opened, ride, confirmed ? NOT_CONFIRMED : NO_POSITION);
    return position && arriveAt(ride, position, confirmed !== null);
  };
  return takeStep(opened, send, { isHandled: (refusal, ride) => confirmFarArrival(opened, ride, refusal, position) });
}

const NO_POSITION = 'Không lấy được vị trí. Vui lòng thử lại.';
const NOT_CONFIRMED = 'Chưa xác nhận được vì điện thoại mất vị trí. Vui lòng ra chỗ thoáng rồi thử lại.';

/** Null if the driver has turned to something else, or was told why there is no position. */
async function positionAt(opened: OpenedRide, ride: Ride, missing: string): Promise<LocationFix | null> {
  const { signal, isCurrent, end } = startStepVisit(opened, ride);
  const isHere = () => isCurrent() && appState() === 'active';
  try {
    const mayAsk = await canPresentPermissionPrompt('location');
    const position = await ensureDriverLocation(isCurrent, signal);
    if (!isHere()) return null;
    const blockedBy = position ? null : await getLocationBlockedReason();
    if (position || !isHere()) return position;

    const isWanted = opened.isCurrentRideRoute;
    if (!blockedBy) void showQueuedAlert('Chưa có vị trí', missing, { isCurrent: isWanted });
    else if (!mayAsk) void explainMissingLocation(blockedBy, isWanted); // otherwise the driver has just been asked for it
    return null;
  } finally {
    end();
  }
}

function arriveAt(ride: Ride, position: LocationFix, confirmFarAway: boolean): Promise<Ride> {
  const { id, status, pickupChangedAt, dropoffLat: lat, dropoffLng: lng, dropoffChangeCount } = ride;
  if (status === 'ACCEPTED') return rideService.arrived(id, position, { confirmFarAway, pickupChangedAt });
  if (hasPendingIntermediateDestination(ride)) {
    const expectedDestination = intermediatePoint(ride) ?? undefined;
    return rideService.arrivedIntermediateDestination(id, position, { confirmFarAway, expectedDestination });
  }
  const expectedDestination = { lat, lng, changeCount: dropoffChangeCount ?? 0 };
  return rideService.arrivedDropoff(id, position, { confirmFarAway, expectedDestination });
}

const FROM_PICKUP = 'CONFIRM_FAR_FROM_PICKUP';
const FROM_DESTINATION = ['CONFIRM_FAR_FROM_INTERMEDIATE_DESTINATION', 'CONFIRM_FAR_FROM_DROPOFF'];

/** If the server asks for it, the driver decides whether they have arrived. */
function confirmFarArrival(opened: OpenedRide, ride: Ride, refusal: unknown, position: LocationFix | null): boolean {
  const code = extractApiErrorCode(refusal) ?? '';
  const isFromPickup = code === FROM_PICKUP;
  if (!isFromPickup && !FROM_DESTINATION.includes(code)) return false;
  void askAboutRide(opened, {
    title: isFromPickup ? '⚠️ Xa điểm đón' : 'Cảnh báo',
    question: isFromPickup ? farFromPickup(refusal) : 'Còn cách điểm trả khách rất xa, bạn vẫn muốn xác nhận?',
    no: 'Xem lại',
    yes: isFromPickup ? 'Vẫn xác nhận' : 'Xác nhận',
    isCurrent: () => !hasMovedOn(opened, ride),
    onYes: () => void arriveWithLocation(opened, position),
  });
  return true;
}

function farFromPickup(refusal: unknown): string {
  const distance = extractApiError(refusal, '')
    .replace(/^Bạn đang cách /, 'Còn cách ')
    .replace(/\. Bạn vẫn muốn xác nhận đã tới\?$/, '.');
  return `${distance}\nChỉ xác nhận khi đã đến đúng điểm.`;
}
