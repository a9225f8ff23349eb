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

/** The change of one number or address. Every page that shows or edits it uses the same one. No call fails: see `error`. */
export interface ContactFieldFlow {
  getState(): ContactFieldState;
  /** Calls the listener after every change; answers "unsubscribe". */
  subscribe(listener: () => void): () => void;
  /** After an applied change: begins the next one. */
  beginEditing(): void;
  updateDraft(text: string): void;
  /** Reads the server again. For pages, which do it by themselves every few seconds. */
  load(): Promise<void>;
  /** Asks for the change. A rider's empty address removes the one they have. `proofUrl`: the photo for a number. */
  request(value: string, proofUrl?: string): Promise<void>;
  verify(code: string): Promise<void>;
  /** For a press on "try again": finds out what became of an unclear request or code, else reads the server again. */
  retry(): Promise<void>;
  /** The user has read why the change was rejected. */
  dismiss(): Promise<void>;
}
