import type { PendingContactChange } from './contactChangeRules';

export type ContactPhase =
  | 'editing' // nothing is being changed
  | 'pending' // the server knows the change and waits for the code, or for an operator
  | 'verifying' // a code is on its way
  | 'uncertain' // a request or a code got no clear answer; nothing else is sent before that is settled
  | 'rejected' // an operator said no, and the user has not confirmed it yet
  | 'expired' // the request ran out, or was never found again
  | 'applied';

/** Moments are those of `steadyNow()`. */
export interface ContactFieldState {
  phase: ContactPhase;
  /** The account's value, as the server last gave it. */
  current: string;
  /** An address of the account that nobody has proven. */
  unverifiedEmail?: string;
  /** What the user is typing. */
  draft: string;
  /** What the change is to, in the one way of writing; empty without a change. */
  target: string;
  pending: PendingContactChange | null;
  /** Something runs that the user waits for. */
  busy: boolean;
  /** Until then the server takes neither requests nor codes. */
  lockUntil: number;
  /** Why the last action failed. */
  error: unknown;
  /** The server has been read at least once. */
  loaded: boolean;
}

/** What of a change outlives the app. */
export type StoredContactChange = Pick<ContactFieldState, 'phase' | 'current' | 'target' | 'draft' | 'pending'>;
