import type { PermissionAnswer } from '@/platform/types';
import { queuePopup } from '../popups/popupQueue';
import type { PopupSequence } from '../popups/popupSequence';
import {
  canPresentPermissionPrompt,
  clearPermissionPromptDismissal,
  recordPermissionPromptDismissal,
} from './promptCooldown';

export interface DevicePermissionRequest {
  key: 'location' | 'backgroundLocation' | 'notifications' | 'camera' | 'microphone';
  /** Never shows a prompt. */
  read(): Promise<PermissionAnswer>;
  /** Shows the system prompt. */
  request(): Promise<PermissionAnswer>;
  /** False once the caller does not want the answer any more. */
  shouldContinue?: () => boolean;
  /** The app asks by itself: it prompts once in a run at most, and never after a refusal. */
  automatic?: boolean;
  /** The prompt belongs to this flow's popups. */
  popupSequence?: PopupSequence;
}

interface Caller {
  isWaiting: () => boolean;
  automatic: boolean;
}

/** The one question about a permission that everybody who asks meanwhile shares. */
interface PendingPrompt {
  callers: Set<Caller>;
  popupSequence?: PopupSequence;
  answer: Promise<PermissionAnswer | null>;
}

const pendingPrompts = new Map<string, PendingPrompt>();
const promptedInThisRun = new Set<string>();
const retriedInThisRun = new Set<string>();

export function isPermissionGranted(answer: PermissionAnswer): boolean {
  return answer.granted || answer.status === 'granted';
}

/**
 * The state of a permission, after the system prompt where one may be shown. Null when the caller does not want it any
 * more. Fails when the device cannot be asked.
 */
export async function requestDevicePermission(request: DevicePermissionRequest): Promise<PermissionAnswer | null> {
  const { shouldContinue = () => true, automatic = false } = request;
  if (!shouldContinue()) return null;

  const caller: Caller = { isWaiting: shouldContinue, automatic };
  const pending = promptToJoin(request) ?? startPrompt(request);
  pending.callers.add(caller);
  try {
    const answer = await pending.answer;
    return shouldContinue() ? answer : null;
  } finally {
    pending.callers.delete(caller);
  }
}

function promptToJoin({ key, popupSequence }: DevicePermissionRequest): PendingPrompt | null {
  const pending = pendingPrompts.get(key);
  return pending && (!popupSequence || popupSequence === pending.popupSequence) ? pending : null;
}

function startPrompt(request: DevicePermissionRequest): PendingPrompt {
  const { key, popupSequence } = request;
  const callers = new Set<Caller>();
  const answer = Promise.resolve() // the callers join first
    .then(() => askSystem(request, callers))
    .finally(() => {
      if (pendingPrompts.get(key) === pending) pendingPrompts.delete(key);
    });
  const pending: PendingPrompt = { callers, popupSequence, answer };
  pendingPrompts.set(key, pending);
  return pending;
}

async function askSystem(request: DevicePermissionRequest, callers: Set<Caller>): Promise<PermissionAnswer | null> {
  const { key } = request;
  const isWanted = () => [...callers].some((caller) => caller.isWaiting());
  const isWantedByUser = () => [...callers].some((caller) => !caller.automatic && caller.isWaiting());

  /** The present state, and whether the system may be asked to change it. */
  const look = async () => {
    const answer = await request.read();
    if (!isWanted()) return { answer: null, mayPrompt: false };
    if (isPermissionGranted(answer)) {
      await clearPermissionPromptDismissal(key);
      return { answer, mayPrompt: false };
    }
    const isAskable = (!isBlocked(answer) || mayBeMistaken(key, answer)) && (await canPresentPermissionPrompt(key));
    const mayAskByItself = answer.status !== 'denied' && !promptedInThisRun.has(key) && isWanted();
    return { answer, mayPrompt: isAskable && (isWantedByUser() || mayAskByItself) };
  };

  const before = await look();
  if (!before.mayPrompt) return before.answer;
  return queuePopup(async () => {
    if (!isWanted()) return null;
    const now = await look(); // much may have changed while other popups were open
    return now.mayPrompt ? prompt(request, isBlocked(now.answer)) : now.answer;
  }, request.popupSequence);
}

const isBlocked = (answer: PermissionAnswer | null) => answer?.canAskAgain === false;

/**
 * A prompt that was closed with the back button leaves the permission "blocked", too, though Android would ask again. Only
 * another request tells. There is one in a run: each covers the app for a moment, and what asks again whenever the app
 * comes back would never end. For the background and for the precise position, the settings are the way.
 */
const mayBeMistaken = (key: string, { isApproximate }: PermissionAnswer) =>
  key !== 'backgroundLocation' && !isApproximate && !retriedInThisRun.has(key);

async function prompt({ key, request }: DevicePermissionRequest, wasBlocked: boolean): Promise<PermissionAnswer> {
  promptedInThisRun.add(key);
  if (wasBlocked) retriedInThisRun.add(key);
  let answer: PermissionAnswer | null = null;
  try {
    answer = await request();
    return answer;
  } finally {
    if (answer && isPermissionGranted(answer)) await clearPermissionPromptDismissal(key);
    // The system may have shown nothing: the reminder of the settings then comes at once.
    else if (!wasBlocked || !isBlocked(answer)) await recordPermissionPromptDismissal(key);
  }
}
