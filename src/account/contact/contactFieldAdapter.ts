import type { PendingContactChange } from './contactChangeRules';
import type { StoredContactChange } from './contactFieldState';

/** The number or address of an account, as the server has it. */
export interface ContactValue {
  current: string;
  /** An e-mail address that the user has not verified. */
  unverifiedEmail?: string;
}

/** The value and its open change, as the server has them. */
export interface ContactReading extends ContactValue {
  /** The open request, or a rejected one that the user has not acknowledged. */
  pending: PendingContactChange | null;
}

/** The requests, storage and rules that a flow uses, for the phone number or e-mail address of one account. */
export interface ContactFieldAdapter {
  /**
   * Whether the flow's account is still signed in with the flow's session. If not, the flow changes nothing any more.
   */
  current(): boolean;
  now(): number;
  normalize(value: string): string;
  lockSeconds(error: unknown): number;
  /** Whether the server may have carried out the failed request. */
  uncertain(error: unknown): boolean;
  /** Whether the server refuses the value itself, so that the user needs another one. */
  editAfterConflict(error: unknown): boolean;
  /** Removes the value. Missing if the account needs one. */
  clear?(rejected: PendingContactChange | null): Promise<void>;
  restore(): Promise<StoredContactChange | null>;
  persist(change: StoredContactChange | null): Promise<void>;
  load(): Promise<ContactReading>;
  request(target: string, proofUrl: string): Promise<PendingContactChange>;
  verify(pending: PendingContactChange, code: string, target: string): Promise<void>;
  /** Asks the server whether the change was made after all. */
  recover(pending: PendingContactChange | null, target: string): Promise<boolean>;
  dismiss(requestId: string): Promise<void>;
  /** Takes an applied change over into the app. */
  completed(): Promise<void>;
}

/** What differs between the two kinds of contact. */
export type ContactKindAdapter = Pick<ContactFieldAdapter, 'request' | 'verify' | 'recover' | 'completed' | 'clear'> & {
  readCurrent(): Promise<ContactValue>;
};
