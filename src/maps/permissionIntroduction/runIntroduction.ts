import type { UserRole } from '@/core/config/appVariant';
import { isPermissionIntroductionBlocked } from '@/core/permissions/introductionBlockers';
import { readPermissionIntroState, rememberPermissionIntroState } from '@/core/permissions/introductionState';
import { queuePopup, waitForPopupDismissal } from '@/core/popups/popupQueue';
import { acquirePopupSequence, type PopupSequence } from '@/core/popups/popupSequence';
import { getCurrentCoords } from '../location/currentLocation';
import { hasForegroundPermission } from '../location/locationAccess';
import { requestDriverBackgroundLocation } from './driverBackgroundLocation';

/** Null: the dialog was closed without an answer. */
export type IntroductionAnswer = 'continue' | 'later' | null;

interface Introduction {
  role: UserRole;
  signal: AbortSignal;
  /** Whether the screen still wants the introduction. */
  current: () => boolean;
  /** "native" begins with the user's consent: from then on, system prompts and settings may cover the app. */
  onPhase: (phase: 'checking' | 'native') => void;
  /** Opens the dialog, which stays open after the answer. */
  show: (needsSettings: boolean) => Promise<IntroductionAnswer>;
  close: () => void;
}

/** Explains the permissions once after a sign-out or a registration, then asks for the position. */
export async function runDevicePermissionIntroduction(introduction: Introduction): Promise<'done' | 'cancelled'> {
  const { role, signal, current, close } = introduction;
  const isCurrent = () => current() && !signal.aborted && !isPermissionIntroductionBlocked();

  /** Null if the introduction is no longer wanted. */
  const isDue = async () => {
    const due = isCurrent() && (await isIntroductionDue(role));
    return isCurrent() ? due : null;
  };
  const due = await isDue();
  if (!due) return due === null ? 'cancelled' : 'done';

  const sequence = await acquirePopupSequence();
  try {
    const stillDue = await isDue(); // the popups of another flow may have taken long
    if (!stillDue) return stillDue === null ? 'cancelled' : 'done';
    const ask = askWith(introduction, isCurrent);
    return await (role === 'driver' ? introduceDriver : introduceRider)(ask, isCurrent, sequence, signal);
  } finally {
    close();
    await waitForPopupDismissal();
    sequence.release();
  }
}

/** Drivers also see the introduction if this phone has never shown it. */
async function isIntroductionDue(role: UserRole): Promise<boolean> {
  const state = await readPermissionIntroState(role);
  return state === null ? role === 'driver' : state !== 'seen';
}

type Ask = (needsSettings: boolean) => Promise<IntroductionAnswer>;

const askWith =
  ({ role, show, onPhase }: Introduction, isCurrent: () => boolean): Ask =>
  async (needsSettings) => {
    const answer = isCurrent() ? await show(needsSettings) : null;
    if (!answer || !isCurrent()) return null;
    await rememberPermissionIntroState(role, 'seen');
    if (answer === 'continue') onPhase('native');
    return answer;
  };

type Introduce = (
  ask: Ask,
  isCurrent: () => boolean,
  sequence: PopupSequence,
  signal: AbortSignal,
) => Promise<'done' | 'cancelled'>;

const introduceRider: Introduce = async (ask, isCurrent, sequence) => {
  const answer = await queuePopup(() => ask(false), sequence);
  if (!answer || !isCurrent()) return 'cancelled';
  if (answer === 'later') return 'done';

  const isGranted = await hasForegroundPermission(true, isCurrent, false, sequence);
  if (!isCurrent()) return 'cancelled';
  if (isGranted) getCurrentCoords().catch(() => {}); // the maps that open next then have a position
  return 'done';
};

const introduceDriver: Introduce = async (ask, isCurrent, sequence, signal) => {
  const wish = async (needsSettings: boolean) => {
    const answer = await ask(needsSettings);
    return answer === null ? null : answer === 'continue';
  };
  await requestDriverBackgroundLocation(isCurrent, wish, sequence, signal);
  return isCurrent() ? 'done' : 'cancelled';
};
