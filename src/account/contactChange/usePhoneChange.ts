/*
 * Takes a phone number change from the typed number to the new profile. Whenever the screen is
 * seen, the hook loads the account, refreshes an open change or looks up the result of an
 * unsettled code. Steps that the user waits for run through `attempt`, which turns failures into
 * alerts and waits. An open change is adopted into state and decides the number and the page
 * shown. Until an unclear code is resolved, neither a new request nor another code is accepted.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { sixDigits } from '@/auth/code/PinCodeInput';
import { useOtpEntryLock, useOtpRequestCooldown } from '@/auth/code/useOtpRequestCooldown';
import { useSecondsUntil } from '@/auth/code/useSecondsUntil';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { useScreenSeen } from '@/core/screen/useScreenSeen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { heedOtpLock, imposedWaitMs, otpRequestKey } from '@/core/signIn/otpRequests';
import { editedNationalInput, vietnamPhoneFromNational, vietnamPhoneNationalInput } from '@/core/text/vietnamPhone';
import { showAlert } from '@/platform/alert';
import { contactOtpOutcomeUncertain } from '../contact/contactChangeRules';
import { profileUpdateFailure } from '../review/profileUpdate';
import {
  isNotChanged,
  isSameChange,
  type OpenPhoneChange,
  type PhoneChangeStep,
  readOpenChange,
  readPhoneResult,
  readPhoneState,
  requestPhoneCode,
  verifyPhoneCode,
} from './phoneChangeSteps';
import { settlePhoneMove } from './settlePhoneMove';

/** Title and text of the alerts for failures without a reason. */
const FAILURES: Record<'load' | 'request' | 'verify', Record<UserRole, [title: string, text?: string]>> = {
  load: {
    rider: ['Chưa tải được SĐT'],
    driver: ['Chưa thể hoàn tất', 'Chưa tải được thông tin số điện thoại.'],
  },
  request: {
    rider: ['Chưa yêu cầu được mã'],
    driver: ['Chưa thể hoàn tất', 'Chưa gửi được yêu cầu cấp mã.'],
  },
  verify: {
    rider: ['Chưa đổi được SĐT'],
    driver: ['Chưa thể hoàn tất', 'Chưa cập nhật được số điện thoại. Vui lòng thử lại.'],
  },
};

/**
 * A change of the account's phone number, from typing it to the code. A change that the server knows of is taken up
 * where it stands; after a code without a clear answer nothing else is sent before its result is known. `typed`: the
 * number that the user has entered already.
 */
export function usePhoneChange(role: UserRole, onChanged: (profile: UserProfile) => void, typed = '') {
  const accountId = useAuthStore((state) => state.profile?.id) ?? '';
  const action = useAuthAction(`${accountId}:phone-change`, useNavigation());
  const [currentPhone, setCurrentPhone] = useState<string | null>(null); // null: not read yet
  const [hasFailed, setFailed] = useState(false);
  const [national, setNational] = useState('');
  const [change, setChange] = useState<OpenPhoneChange | null>(null);
  // Also guards the change itself: while this is true, an expired change is kept, since its
  // `requestId` is needed to read the result.
  const [isUnsettled, setUnsettled] = useState(false);
  const [code, setCode] = useState('');
  const [retryAt, setRetryAt] = useState(0);

  const cooldown = useOtpRequestCooldown(otpRequestKey('phone-change', role, accountId));
  // The longer wait wins: 20 s of cooldown and a `retryAt` that is 45 s away give 45.
  const retrySeconds = Math.max(cooldown, useSecondsUntil(retryAt));
  /** By the change: the code for another number may be entered. */
  const lockKeyOf = (of: OpenPhoneChange | null) => otpRequestKey('phone-change', role, of?.requestId ?? '');
  const lockSeconds = useOtpEntryLock(lockKeyOf(change));
  const requestSeconds = useSecondsUntil(change?.expiresAt ?? 0);
  const codeSeconds = useSecondsUntil(change?.otpExpiresAt ?? 0);

  // The number of the open change replaces whatever is in the field, so the field and the code
  // belong to the same number.
  const adopt = (open: OpenPhoneChange) => {
    setChange(open);
    setNational(vietnamPhoneNationalInput(open.phone));
    setRetryAt(open.retryAt);
  };

  /** A step that the user waits for: they read why it has failed. */
  const attempt = async <Value>(
    kind: keyof typeof FAILURES,
    task: (step: PhoneChangeStep) => Promise<Value>,
  ): Promise<{ value: Value } | null> => {
    try {
      return await action.run(kind, (signal) => task({ role, signal }));
    } catch (error) {
      const waitMs = imposedWaitMs(error);
      // A wait of 30,000 ms puts `retryAt` half a minute ahead, so `canRequest` stays false until
      // it has passed.
      if (waitMs > 0) setRetryAt(steadyNow() + waitMs);
      // Only a failed load changes the page. After the other failures, the user stays where they
      // are.
      if (kind === 'load') setFailed(true);
      const { title, message } = profileUpdateFailure(error, ...FAILURES[kind][role]);
      showAlert(title, message);
      return null;
    }
  };

  const load = async () => {
    setFailed(false);
    const found = await attempt('load', readPhoneState);
    if (!found) return;
    setCurrentPhone(found.value.phone);
    // A number typed earlier takes precedence over the account's, but an open change overrides
    // both, because `adopt` runs last.
    setNational(typed || vietnamPhoneNationalInput(found.value.phone));
    if (found.value.open) adopt(found.value.open);
  };

  // While a change is open, its number is used and not the field's, so asking again concerns the
  // same number.
  const newPhone = change?.phone ?? vietnamPhoneFromNational(national);
  const canRequest = newPhone !== null && newPhone !== currentPhone && retrySeconds === 0;

  const requestCode = async () => {
    if (!newPhone || !canRequest || isUnsettled) return;
    // `change` goes along so that a code that is still out can be returned with its newest times
    // instead of requesting another.
    const sent = await attempt('request', (step) => requestPhoneCode(newPhone, change, step));
    if (!sent) return;
    setCode('');
    adopt(sent.value);
  };

  // The digits are cleared after a failure too, so the next attempt starts with an empty entry.
  const finish = (changed: { value: UserProfile } | null) => {
    setCode('');
    if (changed) onChanged(changed.value);
  };

  const verify = async (open: OpenPhoneChange, digits: string) =>
    finish(
      await attempt('verify', async (step) => {
        // Set before the code goes out, so there is no moment in which a second code or request
        // could slip in. Only a clear refusal resets it; otherwise `settle` has to find out the
        // result.
        setUnsettled(true);
        try {
          return await heedOtpLock(lockKeyOf(open), () => verifyPhoneCode(open, digits, step));
        } catch (error) {
          if (!contactOtpOutcomeUncertain(error)) setUnsettled(false);
          throw error;
        }
      }),
    );

  const settle = async (unsettled: OpenPhoneChange) =>
    finish(
      await attempt('verify', async (step) => {
        try {
          return await readPhoneResult(unsettled, step);
        } catch (error) {
          // Only 409 and 404 prove that the number is unchanged. After another error the question
          // stays open and can be asked again.
          if (!isNotChanged(error)) throw error;
          // Must come before the flag is cleared: if this read fails, the change is still
          // unsettled and `settle` can be repeated.
          const open = await readOpenChange(step);
          setUnsettled(false);
          if (open) adopt(open);
          else setChange(null);
          // Thrown although the state is settled now, so that `attempt` tells the user why the
          // number has not changed.
          throw error;
        }
      }),
    );

  // The order matters: an unsettled code is resolved before anything else is read.
  const readAgain = useEffectEvent(async () => {
    if (change && isUnsettled) return settle(change);
    if (currentPhone === null) return load();
    // The user did not ask for this refresh, so its failure shows no alert and leaves the state
    // alone.
    const found = await action.run('status', (signal) => readOpenChange({ role, signal })).catch(() => null);
    // A different change does not replace the one on the page. If none is found, the current one
    // stays until its own time runs out.
    if (found?.value && (!change || isSameChange(found.value, change))) adopt(found.value);
  });
  const isSeen = useScreenSeen();
  useEffect(() => {
    if (isSeen) void readAgain(); // also what a look at another app has cut off
  }, [isSeen]);

  useEffect(() => () => void settlePhoneMove(), []); // who leaves an open question behind must not lose the session

  const isIdle = action.busy === null;
  // Either end is enough: with 900 s left for the request but 0 for its code, the change has
  // ended. If no code was sent yet, only the request's end counts.
  const hasEnded = change !== null && (requestSeconds === 0 || (change.otpExpiresAt !== null && codeSeconds === 0));
  useEffect(() => {
    // A running step still works with this change, so clearing waits until the action is idle.
    // `national` is kept, and the user can correct the number.
    if (!hasEnded || isUnsettled || !isIdle) return;
    setChange(null);
    setCode('');
  }, [hasEnded, isUnsettled, isIdle]);

  return {
    step: stepOf(),
    busy: action.loading,
    national,
    canRequest,
    code,
    change,
    waits: {
      hasCode: change !== null && change.otpExpiresAt !== null,
      remainingSeconds: codeSeconds,
      retrySeconds,
      lockSeconds,
      recovering: isUnsettled,
    },
    load: () => void load(),
    requestCode: () => void requestCode(),

    type(text: string) {
      if (!action.isRunning()) setNational((before) => editedNationalInput(before, text));
    },

    typeCode(text: string) {
      // Digits are dropped while a step runs or a lock holds, so one entry cannot start two
      // checks.
      if (!change || isUnsettled || lockSeconds > 0 || action.isRunning()) return;
      const digits = sixDigits(text);
      setCode(digits);
      // The sixth digit sends the code; there is no separate confirmation.
      if (digits.length === 6) void verify(change, digits);
    },

    /** Another code; or, after one without a clear answer, what it has changed. */
    askAgain: () => void (change && isUnsettled ? settle(change) : requestCode()),
  };

  function stepOf(): 'loading' | 'failed' | 'number' | 'code' | 'unsettled' {
    if (currentPhone === null) return hasFailed ? 'failed' : 'loading';
    if (!change) return 'number';
    // While the request still has time, an unsettled code stays on the code page with `recovering`
    // set. The separate page appears only once that time is over.
    return isUnsettled && requestSeconds === 0 ? 'unsettled' : 'code';
  }
}
