/*
 * Hands the driver over to a maps app. The coordinates are checked first, then the user is asked
 * unless `confirm` is false, and then the Google Maps directions and a `geo:` address are tried in
 * that order. Bad coordinates or two refusals end in an alert and false. `shouldContinue` is asked
 * again after the waits, so that an answer or a failure that comes late has no effect on a screen
 * that is gone.
 */
import { showAlert } from '@/platform/alert';
import { appInfo } from '@/platform/appInfo';
import { openUrl } from '@/platform/links';

interface ExternalMapsOptions {
  vehicleMode?: 'car' | 'motorcycle';
  /** False if the user has already confirmed. */
  confirm?: boolean;
  /** When this aborts, the question closes and nothing opens. */
  dismissOn?: AbortSignal;
}

type Degrees = number | string | null | undefined;

/**
 * Must not end in a slash, because the path appended to it begins with one.
 */
const GOOGLE_MAPS_ORIGIN = String(appInfo.settings.googleMapsOrigin ?? 'https://www.google.com');
const CANNOT_NAVIGATE = 'Chưa thể điều hướng';

/** Directions in Google Maps, or null if the coordinates are not valid. */
export function googleMapsDirectionsUrl(
  lat: Degrees,
  lng: Degrees,
  vehicleMode: 'car' | 'motorcycle' = 'car',
): string | null {
  const point = pointText(lat, lng);
  const travelMode = vehicleMode === 'motorcycle' ? 'two-wheeler' : 'driving';
  return (
    point && `${GOOGLE_MAPS_ORIGIN}/maps/dir/?api=1&destination=${point}&travelmode=${travelMode}&dir_action=navigate`
  );
}

/** Opens directions in another app; true if that worked. `shouldContinue` is false once the driver no longer waits. */
export async function openExternalMaps(
  lat: Degrees,
  lng: Degrees,
  { vehicleMode = 'car', confirm = true, dismissOn }: ExternalMapsOptions = {},
  shouldContinue: () => boolean = () => true,
): Promise<boolean> {
  if (!shouldContinue()) return false;
  const directions = googleMapsDirectionsUrl(lat, lng, vehicleMode);
  if (!directions) {
    showAlert(CANNOT_NAVIGATE, 'Điểm đến chưa có tọa độ hợp lệ.');
    return false;
  }
  if (confirm && !(await isConfirmed(vehicleMode, dismissOn))) return false;

  // The point cannot be null here, since `directions` was built from the same coordinates. The
  // second address carries no travel mode.
  for (const address of [directions, `geo:0,0?q=${pointText(lat, lng)}`]) {
    if (!shouldContinue()) return false;
    try {
      await openUrl(address);
      return true;
    } catch {
      // try the next address
    }
  }
  if (shouldContinue()) showAlert(CANNOT_NAVIGATE, 'Không tìm thấy ứng dụng bản đồ trên thiết bị.');
  return false;
}

function isConfirmed(vehicleMode: 'car' | 'motorcycle', dismissOn?: AbortSignal): Promise<boolean> {
  const vehicle = vehicleMode === 'motorcycle' ? 'xe máy' : 'ô tô';
  // A promise settles once, so a dismissal reported after a button press changes nothing. Without
  // `onDismiss`, closing the question in another way would leave the caller waiting.
  return new Promise((resolve) => {
    showAlert('Mở Google Maps?', `Bắt đầu chỉ đường bằng chế độ ${vehicle}?`, {
      buttons: [
        { text: 'Để sau', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Mở chỉ đường', onPress: () => resolve(true) },
      ],
      dismissOn,
      onDismiss: () => resolve(false),
    });
  });
}

function pointText(lat: Degrees, lng: Degrees): string | null {
  // `Number` would turn null and '' into 0, which is a valid coordinate; undefined becomes NaN by
  // itself.
  const [latitude, longitude] = [lat, lng].map((degrees) =>
    degrees === null || degrees === '' ? Number.NaN : Number(degrees),
  );
  // Negated on purpose: every comparison with NaN is false, so `> 90` would let NaN through.
  if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) return null;
  return `${latitude.toFixed(6)},${longitude.toFixed(6)}`;
}
