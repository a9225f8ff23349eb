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
  /** Returns false when the caller no longer wants the answer. */
  shouldContinue?: () => boolean;
  /** The app asks without a press of the user. The prompt is then shown at most once per run, and never after a refusal. */
  automatic?: boolean;
  /** The prompt belongs to this flow's popups. */
  popupSequence?: PopupSequence;
}

interface Caller {
  isWaiting: () => boolean;
  automatic: boolean;
}

/** A running request for a permission. Callers that ask for the same permission share it. */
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
 * Returns the state of a permission. Shows the system prompt first, if that is needed and allowed. Null if the caller no
 * longer wants the answer. Fails if the device cannot be asked.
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
  const answer = Promise.resolve() // the first caller is added before this runs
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

  /** The present state, and whether the system prompt may be shown. */
  const look = async () => {
    const answer = await request.read();
    if (!isWanted()) return { answer: null, mayPrompt: false };
    if (isPermissionGranted(answer)) {
      await clearPermissionPromptDismissal(key);
      return { answer, mayPrompt: false };
    }
    const isAskable =
      (!isBlocked(answer) || mayOnlySeemBlocked(key, answer)) && (await canPresentPermissionPrompt(key));
    const mayAskByItself = answer.status !== 'denied' && !promptedInThisRun.has(key) && isWanted();
    return { answer, mayPrompt: isAskable && (isWantedByUser() || mayAskByItself) };
  };

  const before = await look();
  if (!before.mayPrompt) return before.answer;
  return queuePopup(async () => {
    if (!isWanted()) return null;
    const now = await look(); // the state may have changed while other popups were open
    return now.mayPrompt ? prompt(request, isBlocked(now.answer)) : now.answer;
  }, request.popupSequence);
}

const isBlocked = (answer: PermissionAnswer | null) => answer?.canAskAgain === false;

/**
 * If the user closes a prompt with the back button, Android reports the permission as "blocked", although it would show
 * the prompt again. Only another request can tell. It is made once per run, because each request covers the app for a
 * moment: a caller that asks at each return to the app would never stop. The position in the background and the precise
 * position can only be allowed in the settings.
 */
const mayOnlySeemBlocked = (key: string, { isApproximate }: PermissionAnswer) =>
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
    // A blocked permission that stays blocked had no prompt: the reminder of the settings may then follow at once.
    else if (!wasBlocked || !isBlocked(answer)) await recordPermissionPromptDismissal(key);
  }
}
