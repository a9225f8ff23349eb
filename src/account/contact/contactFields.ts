import type { UserRole } from '@/core/config/appVariant';
import type { ContactFieldFlow, ContactFieldState } from './contactFieldFlow';
import type { ContactKind } from './contactVerificationService';

/** The signed-in account's change of its number or address. It lasts as long as the session. */
export function getContactFieldFlow(role: UserRole, kind: ContactKind): ContactFieldFlow {
  throw new Error(`Still to come: ${role} ${kind}`);
}

/** What is known of the change, without beginning to look after it. */
export function peekContactField(_role: UserRole, _kind: ContactKind): ContactFieldState | null {
  return null;
}

/** Calls the listener after every change of any of them; answers "unsubscribe". */
export function subscribeContactFields(_listener: () => void): () => void {
  return () => {};
}
