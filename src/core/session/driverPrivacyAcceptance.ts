import { storage } from '@/platform/storage';
import { DRIVER_PRIVACY_POLICY_VERSION, isSupportedLegalRevision } from '../config/legalRevisions';
import { AUTH_PROFILE_KEY, type UserProfile } from './sessionTypes';

// Both records belong to the phone: they stay after a sign-out, and count for every driver who signs in on it.
const PRIVACY_KEY = `driver_privacy_accepted_v${DRIVER_PRIVACY_POLICY_VERSION}`;
const BACKGROUND_LOCATION_KEY = 'driver_background_location_disclosure_v1';
const ACCEPTED = 'accepted';

/** Like all functions here that read a consent, this fails if the storage does not answer: that is not a refusal. */
export async function hasAcceptedDriverPrivacy(): Promise<boolean> {
  return Boolean(await storage.get(PRIVACY_KEY));
}

export function acceptDriverPrivacyLocal(): Promise<void> {
  return storage.set(PRIVACY_KEY, new Date().toISOString());
}

/** Whether the server has the driver's acceptance of any revision that was ever in force. */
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

/** For the recording of trips, an acceptance on this phone or on the server is enough. */
export async function hasAcceptedDriverTripPrivacy(): Promise<boolean> {
  return (await hasAcceptedDriverPrivacy()) || isConfirmedDriver(await storage.get(AUTH_PROFILE_KEY));
}

function isConfirmedDriver(storedProfile: string | null): boolean {
  try {
    const profile: UserProfile | null = JSON.parse(storedProfile ?? 'null');
    return profile?.role === 'driver' && hasConfirmedDriverPrivacy(profile);
  } catch {
    return false;
  }
}

/**
 * Whether a driver's trips may be recorded: they have accepted the privacy policy and the use of their position in the
 * background.
 */
export async function hasAcceptedTripRecording(): Promise<boolean> {
  const keys = [PRIVACY_KEY, AUTH_PROFILE_KEY, BACKGROUND_LOCATION_KEY];
  const stored = await storage.getMany(keys);
  const acceptsPrivacy = Boolean(stored[PRIVACY_KEY]) || isConfirmedDriver(stored[AUTH_PROFILE_KEY]);
  return acceptsPrivacy && stored[BACKGROUND_LOCATION_KEY] === ACCEPTED;
}

export async function hasAcceptedDriverBackgroundLocation(): Promise<boolean> {
  return (await storage.get(BACKGROUND_LOCATION_KEY)) === ACCEPTED;
}

export function acceptDriverBackgroundLocation(): Promise<void> {
  return storage.set(BACKGROUND_LOCATION_KEY, ACCEPTED);
}
