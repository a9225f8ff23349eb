/*
 * Keeps one contact flow per role, account id and kind of contact in a module-level map, so pages
 * that ask for the same one share its state. Getting a flow reuses the stored one while its
 * account is current; otherwise it drops outdated entries and builds a new flow from the phone or
 * e-mail adapter, the journal and the verification service. Each change a flow reports passes
 * through one callback, which may broadcast a rider review, update the profile's phone, and then
 * call the subscribed listeners.
 */
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { emitRiderReview } from '../review/riderReviewBroadcast';
import { type ContactAccount, createContactAccount } from './contactAccount';
import { contactOtpLockSeconds, isEmailConflict, normalizeContact, pendingView } from './contactChangeRules';
import { type ContactFieldFlow, createContactFieldFlow } from './contactFieldFlow';
import { contactFieldJournal } from './contactFieldJournal';
import type { ContactFieldState } from './contactFieldState';
import { type ContactKind, contactVerificationService } from './contactVerificationService';
import { emailFieldAdapter } from './emailFieldAdapter';
import { phoneFieldAdapter } from './phoneFieldAdapter';
import { mayHaveArrived } from './sendWhenConnected';

interface RegisteredFlow {
  flow: ContactFieldFlow;
  account: ContactAccount;
}

/**
 * A request in a status outside this list is loaded as if there were none, so pending becomes
 * null.
 */
const SHOWN_STATUSES = ['PENDING', 'ACTIVE', 'REJECTED'];

const flows = new Map<string, RegisteredFlow>();
const listeners = new Set<() => void>();

/** The flow for the signed-in account's phone number or e-mail address. It is the same one until they sign out. */
export function getContactFieldFlow(role: UserRole, kind: ContactKind): ContactFieldFlow {
  const { token, profile } = useAuthStore.getState();
  const key = keyOf(role, kind);
  const known = flows.get(key);
  // The key holds no token, so an entry found under it can still belong to an account object that
  // is no longer current.
  if (known?.account.isCurrent()) return known.flow;

  // Removes outdated entries of every role and kind, not just the requested key. Deleting from a
  // Map while iterating over it is well defined.
  for (const [former, { account }] of flows) if (!account.isCurrent()) flows.delete(former);
  const account = createContactAccount(role, profile?.id ?? '', token ?? '');
  const flow = createFlow(account, kind);
  flows.set(key, { flow, account });
  return flow;
}

/** The state of that flow. Null if no page has used it yet. */
export function peekContactField(role: UserRole, kind: ContactKind): ContactFieldState | null {
  const known = flows.get(keyOf(role, kind));
  return known?.account.isCurrent() ? known.flow.getState() : null;
}

/** Calls the listener after every change of any flow. Returns the function that unsubscribes. */
export function subscribeContactFields(listener: () => void): () => void {
  // A Set holds a function once, so subscribing the same listener twice takes one unsubscribe to
  // end both.
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/**
 * For example, rider, an and phone give 'rider:an:phone'. Without a profile the middle part is
 * empty.
 */
const keyOf = (role: UserRole, kind: ContactKind) => [role, useAuthStore.getState().profile?.id ?? '', kind].join(':');

function createFlow(account: ContactAccount, kind: ContactKind): ContactFieldFlow {
  const { role } = account;
  const { signal } = new AbortController(); // nothing aborts it
  const journal = contactFieldJournal(account, kind);
  // The two named calls are taken out because load and completed below wrap them; the adapter's
  // other calls go to the flow as they are.
  const { readCurrent, completed, ...calls } = (kind === 'email' ? emailFieldAdapter : phoneFieldAdapter)(account);
  let isReviewOutdated = false;
  // The last number followed, so that further changes of the flow with the same number do not sync
  // the profile again.
  let readPhone = '';

  /** If the number was changed elsewhere, the profile takes the new one, which the next sign-in offers. */
  const followPhone = ({ loaded, phase, current }: ContactFieldState) => {
    if (kind !== 'phone' || !loaded || phase !== 'editing' || current === readPhone) return;
    // Stored before the sync starts, so a change reported meanwhile with this number returns early
    // above.
    readPhone = current;
    const { profile, syncProfile } = useAuthStore.getState();
    if (current && current !== profile?.phone) void syncProfile({ id: account.id, role, phone: current });
  };

  const flow = createContactFieldFlow(
    {
      ...calls,
      current: account.isCurrent,
      now: steadyNow,
      normalize: (value) => normalizeContact(kind, value),
      lockSeconds: contactOtpLockSeconds,
      uncertain: mayHaveArrived,
      editAfterConflict: (error) => kind === 'email' && isEmailConflict(error),
      restore: journal.read,
      persist: journal.write,

      async load() {
        // The two reads run side by side, and if one fails the whole load fails.
        const [value, request] = await Promise.all([readCurrent(), contactVerificationService.get(role, kind, signal)]);
        return { ...value, pending: request && SHOWN_STATUSES.includes(request.status) ? pendingView(request) : null };
      },

      async dismiss(requestId) {
        // The broadcast waits until the flow is back in the editing phase; the change callback
        // below sends it and clears the flag.
        isReviewOutdated = role === 'rider';
        await contactVerificationService.acknowledge(role, kind, requestId, signal);
      },

      async completed() {
        // If the adapter's step fails, no review is broadcast.
        await completed();
        if (role === 'rider') emitRiderReview();
      },
    },
    () => {
      // This callback reads flow, so it must not run before createContactFieldFlow has returned.
      if (isReviewOutdated && flow.getState().phase === 'editing') {
        isReviewOutdated = false;
        emitRiderReview();
      }
      followPhone(flow.getState());
      // Iterates over a copy, so listeners added or removed during the round do not alter it.
      for (const listener of [...listeners]) tell(listener);
    },
  );
  return flow;
}

/** A listener that throws must not stop the change. */
function tell(listener: () => void): void {
  try {
    listener();
  } catch (error) {
    console.warn('A listener of the contact fields failed.', error);
  }
}
