import { isDriverApp, isSimulatorRuntime } from '@/core/config/appVariant';
import { isPermissionGranted, requestDevicePermission } from '@/core/permissions/devicePermission';
import type { PopupSequence } from '@/core/popups/popupSequence';
import { locationPermission, locationServicesOn, requestLocationPermission } from '@/platform/location';
import { resolveWithin } from '@/platform/resolveWithin';
import type { PermissionAnswer, Unsubscribe } from '@/platform/types';

type LocationAccessState = 'granted' | 'requestable' | 'blocked' | 'servicesOff' | 'unavailable';

const READ_LIMIT_MS = 1_500;

const grantListeners = new Set<() => void>();

/** Calls the listener after each request of the app that ended with the permission granted. */
export function onLocationGranted(listener: () => void): Unsubscribe {
  grantListeners.add(listener);
  return () => void grantListeners.delete(listener);
}

/** Whether location is switched on; simulators count as switched on. Null if the phone does not answer in time. */
export async function readLocationServices(): Promise<boolean | null> {
  const isOn = await resolveWithin(locationServicesOn(), READ_LIMIT_MS, null);
  return isOn === false ? isSimulatorRuntime() : isOn;
}

/** Whether the app may read the position; null if the phone does not answer in time. Shows no prompt. */
export async function readForegroundPermission(): Promise<PermissionAnswer | null> {
  return readPermission(asNeeded);
}

type Judgement = (answer: PermissionAnswer) => PermissionAnswer;

async function readPermission(judge: Judgement): Promise<PermissionAnswer | null> {
  const answer = await resolveWithin(locationPermission(), READ_LIMIT_MS, null);
  return answer && judge(answer);
}

let hasDeclinedPrecise = false; // the system may not offer the precise position again

/** Drivers are dispatched and paid by their positions: in their app an approximate position counts as denied. */
const asNeeded: Judgement = (answer) => (isDriverApp() ? asPrecise(answer) : answer);

const asPrecise: Judgement = (answer) =>
  answer.isApproximate
    ? { status: 'denied', granted: false, canAskAgain: !hasDeclinedPrecise, isApproximate: true }
    : answer;

/** If only the approximate position is allowed, another request makes the system offer the precise one. */
async function requestPermission(judge: Judgement): Promise<PermissionAnswer> {
  const before = await readForegroundPermission();
  const answer = await requestLocationPermission();
  hasDeclinedPrecise = Boolean(before?.isApproximate && answer.isApproximate);
  return judge(answer);
}

/** Whether the app may read the position, after asking for it when `request` is set. */
export async function hasForegroundPermission(
  request = false,
  shouldContinue: () => boolean = () => true,
  automatic = false,
  popupSequence?: PopupSequence,
): Promise<boolean> {
  if (!shouldContinue()) return false;
  const answer = request
    ? await askForPermission(shouldContinue, automatic, popupSequence)
    : await readForegroundPermission();
  const isGranted = answer !== null && isPermissionGranted(answer);
  if (request && isGranted) for (const listener of [...grantListeners]) listener();
  return isGranted && shouldContinue();
}

/** Asks for the precise position, in both apps. For a press that needs it. */
export async function requestPrecisePosition(shouldContinue: () => boolean): Promise<boolean> {
  const answer = await askForPermission(shouldContinue, false, undefined, asPrecise);
  return answer !== null && isPermissionGranted(answer);
}

async function askForPermission(
  shouldContinue: () => boolean,
  automatic: boolean,
  popupSequence?: PopupSequence,
  judge = asNeeded,
) {
  const read = async () => {
    const answer = await readPermission(judge);
    if (!answer) throw new Error('The phone does not tell whether its position may be read.');
    return answer;
  };
  const request = () => requestPermission(judge);
  const question = { key: 'location' as const, read, request, shouldContinue, automatic, popupSequence };
  return requestDevicePermission(question).catch(() => null);
}

export async function getLocationAccessState(): Promise<LocationAccessState> {
  const servicesOn = await readLocationServices();
  if (!servicesOn) return servicesOn === null ? 'unavailable' : 'servicesOff';
  const permission = await readForegroundPermission();
  if (!permission) return 'unavailable';
  if (permission.status === 'granted') return 'granted';
  return permission.canAskAgain ? 'requestable' : 'blocked';
}

export async function getLocationBlockedReason(): Promise<'servicesOff' | 'permissionDenied' | null> {
  const servicesOn = await readLocationServices();
  if (!servicesOn) return servicesOn === null ? null : 'servicesOff';
  const permission = await readForegroundPermission();
  return permission && permission.status !== 'granted' ? 'permissionDenied' : null;
}

/** Waits until the user has answered the system's prompt, and a moment longer until the prompt has left the screen. */
export async function waitUntilLocationPermissionResolved({
  timeoutMs = 15_000,
  pollMs = 350,
  settleMs = 450,
} = {}): Promise<void> {
  const startedAt = performance.now();
  let waited = false;
  while ((await readForegroundPermission())?.status === 'undetermined') {
    if (performance.now() - startedAt >= timeoutMs) return;
    await wait(pollMs);
    waited = true;
  }
  if (waited && settleMs > 0) await wait(settleMs);
}

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
