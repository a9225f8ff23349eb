import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';

/** The account that a change is for, and the session it runs in. A changed number brings a new session. */
export interface ContactAccount {
  readonly id: string;
  readonly role: UserRole;
  token(): string;
  /** Whether the account is still signed in with this session, or with the one that its changed number brought. */
  isCurrent(): boolean;
  /**
   * The server has issued this token for the changed number. From now on, the session with it counts as current, too.
   */
  expectToken(token: string): void;
  /** The app now uses this token. */
  followToken(token: string): void;
}

export function createContactAccount(role: UserRole, id: string, signedInWith: string): ContactAccount {
  let token = signedInWith;
  let expectedToken = signedInWith;
  return {
    id,
    role,
    token: () => token,
    isCurrent() {
      const session = useAuthStore.getState();
      const isOurs = session.token === token || session.token === expectedToken;
      return token !== '' && id !== '' && isOurs && session.profile?.id === id && session.profile.role === role;
    },
    expectToken(next) {
      expectedToken = next;
    },
    followToken(next) {
      token = next;
      expectedToken = next;
    },
  };
}
