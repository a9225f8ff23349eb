import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import type { ProfileVerificationStatus } from '@/ui/account/profileStatus';
import type { ContactFieldState } from './contactFieldState';
import { getContactFieldFlow, peekContactField, subscribeContactFields } from './contactFields';
import type { ContactKind } from './contactVerificationService';
import { useContactReloads } from './useContactReloads';

export interface ContactVerification {
  /** How far the change of this field has come. Undefined if there is none. */
  status(kind: ContactKind): ProfileVerificationStatus | undefined;
  /** The value to show. Undefined until it was read. */
  value(kind: ContactKind): string | undefined;
  /** The change of the phone number was refused, or an operator looks at it. */
  phoneReviewWarning: boolean;
}

/**
 * For account pages: phone number and e-mail address with the state of their change, read anew while the user looks.
 * `phoneOnly` is for pages that only warn: they read the phone alone, once at each visit.
 */
export function useContactVerification(role: UserRole, enabled = true, phoneOnly = false): ContactVerification {
  const phone = useContactField(role, 'phone', enabled, !phoneOnly);
  const email = useContactField(role, 'email', enabled && !phoneOnly, true);
  const fields = { phone, email };
  return {
    status: (kind) => changeStatus(fields[kind]),
    value: (kind) => shownValue(kind, fields[kind]),
    phoneReviewWarning: phone?.phase === 'rejected' || (isWaiting(phone) && phone?.pending?.status === 'PENDING'),
  };
}

function useContactField(role: UserRole, kind: ContactKind, enabled: boolean, isLive: boolean) {
  const token = useAuthStore((state) => state.token);
  const accountId = useAuthStore((state) => state.profile?.id);
  const isWanted = enabled && Boolean(token && accountId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another session may have another flow
  const flow = useMemo(() => (isWanted ? getContactFieldFlow(role, kind) : null), [isWanted, role, kind, token]);
  useContactReloads(flow, isLive);

  const state = useSyncExternalStore(subscribeContactFields, () => (isWanted ? peekContactField(role, kind) : null));
  useRedrawAt(state?.pending?.requestEndsAt);
  return state;
}

/** The status also changes without an event, when the request expires. */
function useRedrawAt(moment = 0): void {
  const [, redraw] = useState({});
  useEffect(() => {
    const leftMs = moment - steadyNow();
    if (!(leftMs > 0)) return;
    const timer = setTimeout(() => redraw({}), leftMs);
    return () => clearTimeout(timer);
  }, [moment]);
}

/** A request is still open when its code has expired, because another code can be requested. */
const isWaiting = (field: ContactFieldState | null): boolean =>
  (field?.phase === 'pending' || field?.phase === 'expired') &&
  field.pending !== null &&
  field.pending.requestEndsAt > steadyNow();

function changeStatus(field: ContactFieldState | null): ProfileVerificationStatus | undefined {
  if (field?.phase === 'rejected') return 'rejected';
  if (field?.phase === 'uncertain' || field?.phase === 'verifying' || isWaiting(field)) return 'submitted';
  return field?.unverifiedEmail ? 'changed' : undefined;
}

function shownValue(kind: ContactKind, field: ContactFieldState | null): string | undefined {
  if (kind === 'email' && isWaiting(field)) return field?.pending?.target;
  return field?.loaded ? field.unverifiedEmail || field.current : undefined;
}
