import type { UserRole } from '../config/appVariant';
import type { StoreAccess } from '../storeAccess';

/** The key of the token in the phone's encrypted storage. */
export const TOKEN_KEY = 'auth_token';
/** The key of the profile that belongs to the token, as JSON in the ordinary storage. */
export const AUTH_PROFILE_KEY = 'auth_profile';

/** The signed-in account as the server gives it. Fields that are not named here stay in the record. */
export interface UserProfile {
  id: string;
  role: UserRole;
  phone: string;
  name?: string | null;
  avatar?: string | null;
  referralCode?: string | null;
  /** The account has no PIN yet. */
  requiresInitialPin?: boolean | null;
  /** The driver's dossier is incomplete. */
  driverOnboardingPending?: boolean | null;
  privacyPolicyVersion?: string | null;
  privacyPolicyAcceptedAt?: string | null;
}

export interface AuthSession {
  token: string;
  profile: UserProfile;
  /** Whether an invite code was bound with the sign-in. */
  referralBinding?: { ok?: boolean; code?: string };
}

/** What `useAuthStore` holds beside its operations. */
export interface AuthState {
  token: string | null;
  profile: UserProfile | null;
  /** "rider" whenever nobody is signed in. */
  role: UserRole;
  /** The stored session has been read, or could not be read. */
  hydrated: boolean;
  /** A sign-in or registration is running. */
  loading: boolean;
  /** Text of the last failed operation. */
  error: string | null;
  /** The server wants a one-time code in place of the PIN. */
  loginOtpRequired: boolean;
  /** Epoch ms until which the PIN of `loginLockScope` ("role:phone") is refused. */
  loginLockedUntil: number | null;
  loginLockScope: string | null;
}

/** What the operations of `useAuthStore` work on. */
export type AuthStoreAccess = StoreAccess<AuthState>;
