import type { PendingContactChange } from './contactChangeRules';
import type { StoredContactChange } from './contactFieldState';

/** The number or address of an account, as the server has it. */
export interface ContactValue {
  current: string;
  /** An address that nobody has proven. */
  unverifiedEmail?: string;
}

/** What the server says of the account. */
export interface ContactReading extends ContactValue {
  /** The open request, or a rejected one that nobody has acknowledged. */
  pending: PendingContactChange | null;
}

/** What a flow works with: one account, and either its number or its e-mail address. */
export interface ContactFieldAdapter {
  /** Whether the flow's account is still signed in with the flow's session. If not, nothing has any effect. */
  current(): boolean;
  now(): number;
  normalize(value: string): string;
  lockSeconds(error: unknown): number;
  /** Whether what failed may have been carried out all the same. */
  uncertain(error: unknown): boolean;
  /** Whether the new value itself is refused, so that the user needs another one. */
  editAfterConflict(error: unknown): boolean;
  /** Only where the account can do without a value. */
  clear?(rejected: PendingContactChange | null): Promise<void>;
  restore(): Promise<StoredContactChange | null>;
  persist(change: StoredContactChange | null): Promise<void>;
  load(): Promise<ContactReading>;
  request(target: string, proofUrl: string): Promise<PendingContactChange>;
  verify(pending: PendingContactChange, code: string, target: string): Promise<void>;
  /** Whether the change has been made after all. */
  recover(pending: PendingContactChange | null, target: string): Promise<boolean>;
  dismiss(requestId: string): Promise<void>;
  /** Takes an applied change over into the app. */
  completed(): Promise<void>;
}

/** What differs between the two kinds of contact. */
export type ContactKindAdapter = Pick<ContactFieldAdapter, 'request' | 'verify' | 'recover' | 'completed' | 'clear'> & {
  readCurrent(): Promise<ContactValue>;
};
