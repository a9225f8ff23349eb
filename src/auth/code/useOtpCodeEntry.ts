import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { waitForPermissionActionReturn } from '@/core/permissions/permissionAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { useAuthAction } from '@/core/screen/useAuthAction';
import { isOnScreen, type OwnVisit, type ScreenNavigation, startVisit } from '@/core/screen/visit';
import { isInvalidOtpError, OTP_INVALID_MESSAGE } from '@/core/signIn/otpTexts';
import { appState, onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { type CodeInputHandle, sixDigits } from './PinCodeInput';

export interface OtpCodeEntryOptions<Verified = unknown> {
  /** What the code is for. Another identity begins with an empty entry. */
  identity: string;
  navigation: ScreenNavigation;
  action: ReturnType<typeof useAuthAction>;
  /** The screen is busy with something else. */
  busy?: boolean;
  enabled?: boolean;
  resetEnabled?: boolean;
  /** The account that the code is for. Missing if nobody is signed in. */
  account?: string | null;
  /** False once the code has expired by the phone's clock. */
  isCodeCurrent?: () => boolean;
  /** A code filled in while a system sheet covers the app is verified when the sheet has gone. */
  deferVerificationWhileInactive?: boolean;
  /** A wrong code is reported to `onError` instead of in an alert. */
  inlineInvalidFeedback?: boolean;
  invalidMessage?: string;
  /** After a wrong code, a new one is requested if the old one has expired. */
  renewExpiredOnInvalid?: boolean;
  /** Throws an error for which `isInvalidOtpError` is true if the code is wrong or has expired. */
  verify: (code: string, signal: AbortSignal) => Promise<Verified>;
  onVerified: (code: string, value: Verified) => void;
  /** Null removes the screen's inline error. */
  onError: (message: string | null) => void;
  /** Gets every failure except a wrong code. Without it, `onError` gets them. */
  onOperationError?: (error: unknown, fallback: string, isStillRelevant: () => boolean) => void;
  /** False if the code that was sent is still valid. */
  canRequestCodeNow: (signal: AbortSignal) => Promise<boolean> | boolean;
  /** False if nothing was sent. */
  requestCode: (signal: AbortSignal) => Promise<unknown>;
}

/** What the entry is doing. It accepts digits only while "entering". */
type Step = 'entering' | 'waitingForApp' | 'verifying' | 'feedback';

interface Entry {
  code: string;
  step: Step;
}

type ResendOutcome = 'skipped' | 'active' | 'requested' | 'failed';

const EMPTY: Entry = { code: '', step: 'entering' };
const CODE_LENGTH = 6;
const SENDING_ACTIONS = ['request', 'send', 'reset-otp'];

/**
 * The entry of a one-time code. The code is verified as soon as its sixth digit is there, and the user can request
 * another one.
 */
export function useOtpCodeEntry<Verified>(options: OtpCodeEntryOptions<Verified>) {
  const { identity, navigation, action, busy = false, enabled = true, resetEnabled = true } = options;
  const latest = useLatest(options);
  const inputRef = useRef<CodeInputHandle>(null);
  const [{ code, step }, show] = useState(EMPTY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another identity begins anew
  const entry = useMemo(() => createCodeEntry(latest, inputRef, show), [identity, navigation]);
  useEffect(() => entry.start(), [entry]);

  const processing = busy || action.busy !== null || step === 'verifying' || step === 'feedback';
  return {
    code,
    onChangeCode: entry.change,
    inputRef,
    processing,
    disabled: processing || !enabled,
    resetDisabled: processing || !resetEnabled,
    resetLoading: action.busy !== null && SENDING_ACTIONS.includes(action.busy),
    resetCode: () => entry.resend(),
    clearCode: entry.clear,
    showInvalidCode: entry.showInvalidCode,
  };
}

function createCodeEntry<Verified>(
  latest: { readonly current: OtpCodeEntryOptions<Verified> },
  input: RefObject<CodeInputHandle | null>,
  show: (entry: Entry) => void,
) {
  let entry = EMPTY;
  let stay: OwnVisit | null = null;
  /** The complete code that was already sent, for as long as the entry holds it. */
  let submittedCode: string | null = null;
  let stopWaiting = () => {};

  const set = (change: Partial<Entry>) => {
    entry = { ...entry, ...change };
    if (entry.code !== submittedCode) submittedCode = null;
    show(entry);
  };

  const begin = () => {
    stopWaiting();
    stay?.end();
    stay = startVisit(() => {
      const { navigation, account } = latest.current;
      return isOnScreen(navigation, account ?? null)();
    });
    set(EMPTY);
  };

  /**
   * Returns the check that a step repeats after each `await`: is the user still here? It fails while something covers
   * the app, unless the step allows that.
   */
  const checkStay = (allowInactive = false) => {
    const own = stay;
    return () => {
      const state = appState();
      return own?.isCurrent() === true && (state === 'active' || (allowInactive && state === 'inactive'));
    };
  };

  const isBlocked = (besides?: Step) => {
    const { busy, action } = latest.current;
    return busy || action.isRunning() || (entry.step !== 'entering' && entry.step !== besides);
  };

  const hasLapsed = () => latest.current.isCodeCurrent?.() === false;

  const focusInput = (isCurrent: () => boolean) =>
    requestAnimationFrame(() => {
      if (isCurrent() && !isBlocked()) input.current?.focus();
    });

  const report = (error: unknown, fallback: string, isCurrent: () => boolean) => {
    if (!isCurrent()) return;
    const { onOperationError, onError } = latest.current;
    if (onOperationError) onOperationError(error, fallback, isCurrent);
    else onError(extractFormError(error, fallback));
  };

  const change = (text: string) => {
    const { enabled = true, deferVerificationWhileInactive, onError } = latest.current;
    const isCurrent = checkStay(deferVerificationWhileInactive);
    if (isBlocked() || !enabled || hasLapsed() || !isCurrent()) return;

    const code = sixDigits(text);
    set({ code });
    onError(null);
    if (code.length < CODE_LENGTH || code === submittedCode) return;
    submittedCode = code;
    void (appState() === 'active' ? verify(code) : verifyOnReturn(code));
  };

  /**
   * The system has filled in the code from a sheet that still covers the app. The code is verified once the sheet has
   * gone.
   */
  const verifyOnReturn = async (code: string) => {
    const isCurrent = checkStay();
    const comeback = waitForPermissionActionReturn();
    stopWaiting = comeback.cancel;
    set({ step: 'waitingForApp' });
    const own = stay;
    const returned = await comeback.promise;
    if (own?.signal.aborted) return;
    set({ step: 'entering' });
    if (returned && isCurrent()) await verify(code);
  };

  const verify = async (code: string) => {
    const isCurrent = checkStay();
    const own = stay;
    const { action, verify: check, onVerified, renewExpiredOnInvalid } = latest.current;
    set({ step: 'verifying' });
    try {
      const outcome = await action.run('verify-otp', (signal) => check(code, signal));
      if (outcome && isCurrent()) onVerified(code, outcome.value);
    } catch (error) {
      if (!isCurrent()) return;
      if (!isInvalidOtpError(error)) {
        set({ code: '' });
        report(error, 'Chưa xác minh được. Vui lòng thử lại.', isCurrent);
      } else if (hasLapsed()) {
        set({ code: '' }); // the screen itself says that the code has expired
      } else if (renewExpiredOnInvalid) {
        const renewal = latest.current.resetEnabled === false ? 'active' : await resend('verifying');
        if (renewal === 'active' && isCurrent()) showInvalidCode();
        if (renewal === 'failed' && isCurrent()) set({ code: '' });
      } else {
        showInvalidCode();
      }
    } finally {
      if (!own?.signal.aborted && entry.step === 'verifying') set({ step: 'entering' });
    }
  };

  const showInvalidCode = () => {
    const isCurrent = checkStay();
    const own = stay;
    const { inlineInvalidFeedback, invalidMessage = OTP_INVALID_MESSAGE, onError } = latest.current;
    if (!isCurrent() || hasLapsed() || entry.step === 'feedback') return;
    if (inlineInvalidFeedback) {
      set({ code: '' });
      onError(invalidMessage);
      return;
    }
    set({ step: 'feedback' });
    const isRelevant = () => isCurrent() && !hasLapsed();
    const close = () => {
      if (!isRelevant()) return;
      set({ code: '' });
      latest.current.onError(null);
      focusInput(isCurrent);
    };
    const buttons = [{ text: 'OK', onPress: close }];
    void showQueuedAlert(invalidMessage, undefined, { buttons, cancelable: false, isCurrent: isRelevant }).finally(
      () => {
        if (!own?.signal.aborted) set({ step: 'entering' });
      },
    );
  };

  const resend = async (besides?: 'verifying'): Promise<ResendOutcome> => {
    const isCurrent = checkStay();
    const { action, resetEnabled = true, canRequestCodeNow, requestCode, onError } = latest.current;
    if (isBlocked(besides) || !resetEnabled || !isCurrent()) return 'skipped';
    onError(null);
    try {
      const outcome = await action.run('reset-otp', async (signal) => {
        const mayRequest = await canRequestCodeNow(signal);
        if (signal.aborted || !isCurrent() || (besides && hasLapsed())) return null;
        return { sent: mayRequest ? await requestCode(signal) : 'stillGood' };
      });
      const sent = outcome?.value?.sent;
      if (!outcome?.value || !isCurrent() || sent === false) return 'skipped';
      if (sent !== 'stillGood') set({ code: '' });
      focusInput(isCurrent);
      return sent === 'stillGood' ? 'active' : 'requested';
    } catch (error) {
      report(error, 'Chưa lấy được mã. Vui lòng thử lại.', isCurrent);
      return 'failed';
    }
  };

  return {
    /** Returns the function that ends the entry. */
    start() {
      begin();
      const stopWatchingFocus = latest.current.navigation.addListener('blur', begin);
      const stopWatchingApp = onAppState((state) => {
        const mayStay = state === 'inactive' && latest.current.deferVerificationWhileInactive;
        if (state !== 'active' && !mayStay) begin();
      });
      return () => {
        stopWatchingFocus();
        stopWatchingApp();
        stopWaiting();
        stay?.end();
      };
    },
    change,
    clear: () => set({ code: '' }),
    resend,
    showInvalidCode,
  };
}
