import type { PendingContactChange } from './contactChangeRules';

export type ContactPhase =
  | 'editing' // nothing is being changed
  | 'pending' // the server knows the change and waits for the code, or for an operator
  | 'verifying' // a code is on its way
  | 'uncertain' // a request or code got no clear answer; until its outcome is known, nothing else is sent
  | 'rejected' // an operator has refused it, and the user has not acknowledged that yet
  | 'expired' // the request or its code has expired, or the request was not found
  | 'applied';

/** Times are those of `steadyNow()`. */
export interface ContactFieldState {
  phase: ContactPhase;
  /** The account's value, as the server last gave it. */
  current: string;
  /** An e-mail address of the account that the user has not verified. */
  unverifiedEmail?: string;
  /** What the user is typing. */
  draft: string;
  /** The new value, normalized. Empty if nothing is being changed. */
  target: string;
  pending: PendingContactChange | null;
  /** An action runs that the user waits for. */
  busy: boolean;
  /** Until then the server accepts neither requests nor codes. */
  lockUntil: number;
  /** Why the last action failed. */
  error: unknown;
  /** The server has been read at least once. */
  loaded: boolean;
}

/** The part of a change that is stored on the phone. */
export type StoredContactChange = Pick<ContactFieldState, 'phase' | 'current' | 'target' | 'draft' | 'pending'>;
