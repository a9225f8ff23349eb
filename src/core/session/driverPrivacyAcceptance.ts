import { storage } from '@/platform/storage';
import { DRIVER_PRIVACY_POLICY_VERSION, isSupportedLegalRevision } from '../config/legalRevisions';
import { AUTH_PROFILE_KEY, type UserProfile } from './sessionTypes';

// Both records belong to the phone: they outlive sign-outs and count for every driver who signs in on it.
const PRIVACY_KEY = `driver_privacy_accepted_v${DRIVER_PRIVACY_POLICY_VERSION}`;
const BACKGROUND_LOCATION_KEY = 'driver_background_location_disclosure_v1';
const ACCEPTED = 'accepted';

/** Read once per run: the location task asks with every batch of positions. */
let backgroundLocationAccepted: Promise<boolean> | undefined;

export async function hasAcceptedDriverPrivacy(): Promise<boolean> {
  return Boolean(await storage.get(PRIVACY_KEY).catch(() => null));
}

export function acceptDriverPrivacyLocal(): Promise<void> {
  return storage.set(PRIVACY_KEY, new Date().toISOString());
}

/** Whether the server holds an acceptance, of whichever revision that was once in force. */
export function hasConfirmedDriverPrivacy(
  profile: Pick<UserProfile, 'privacyPolicyVersion' | 'privacyPolicyAcceptedAt'>,
): boolean {
  const acceptedAt: unknown = profile.privacyPolicyAcceptedAt;
  return (
    isSupportedLegalRevision('DRIVER_PRIVACY', profile.privacyPolicyVersion) &&
    typeof acceptedAt === 'string' &&
    Number.isFinite(Date.parse(acceptedAt))
  );
}

/** For the recording of trips an acceptance counts on this phone or on the server. */
export async function hasAcceptedDriverTripPrivacy(): Promise<boolean> {
  if (await hasAcceptedDriverPrivacy()) return true;
  try {
    const profile: UserProfile | null = JSON.parse((await storage.get(AUTH_PROFILE_KEY)) ?? 'null');
    return profile?.role === 'driver' && hasConfirmedDriverPrivacy(profile);
  } catch {
    return false;
  }
}

export function hasAcceptedDriverBackgroundLocation(): Promise<boolean> {
  backgroundLocationAccepted ??= storage.get(BACKGROUND_LOCATION_KEY).then(
    (stored) => stored === ACCEPTED,
    () => false,
  );
  return backgroundLocationAccepted;
}

export async function acceptDriverBackgroundLocation(): Promise<void> {
  await storage.set(BACKGROUND_LOCATION_KEY, ACCEPTED);
  backgroundLocationAccepted = Promise.resolve(true);
}
