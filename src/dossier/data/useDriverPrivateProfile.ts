import { useCallback, useEffect, useRef, useState } from 'react';
import { extractApiError, extractApiErrorCode } from '@/core/api/apiErrors';
import { followSocket } from '@/core/api/followSocket';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useAuthStore } from '@/core/session/authStore';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { type DriverProfileChangeRequest, driverService, isOpenChangeRequest } from '@/rides/service/driverService';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import { type PrivateProfile, profileService } from '@/wallet/profileService';

interface PrivateRecord {
  /** The account. */
  owner: string | undefined;
  driver: DriverProfile | null;
  privateProfile: PrivateProfile | null;
  /** A change that an operator has yet to decide on. */
  pending: DriverProfileChangeRequest | null;
  /** The first two have been read: what they lack is missing. */
  isKnown: boolean;
  loading: boolean;
  refreshing: boolean;
  accountError: string | null;
  privateError: string | null;
  requestsError: string | null;
}

const NO_ERRORS = { accountError: null, privateError: null, requestsError: null };
const emptyRecord = (owner: string | undefined): PrivateRecord => ({
  owner,
  driver: null,
  privateProfile: null,
  pending: null,
  isKnown: false,
  loading: true,
  refreshing: false,
  ...NO_ERRORS,
});

/**
 * What the driver's account pages show beside the dossier: the driver's record, the private profile and an open change
 * request. Read at each return to the screen or the app, and whenever somebody else has changed them, an operator say. Each of
 * the three fails by itself and then stays as it was.
 */
export function useDriverPrivateProfile(enabled = true) {
  const owner = useAuthStore((state) => state.profile?.id);
  const begin = useFocusedRequestScope('driver-private-profile');
  const [held, setHeld] = useState(() => emptyRecord(owner));
  const running = useRef<{ isCurrent: RequestScope; end: Promise<void> } | null>(null);
  const { pullRefreshing, runPullRefresh, resetPullRefresh } = usePullToRefresh(`${owner}`);

  const refresh = useCallback((): Promise<void> => {
    const isCurrent = enabled ? begin() : null;
    if (!isCurrent) return Promise.resolve();
    if (running.current?.isCurrent()) return running.current.end;

    const change = (next: (known: PrivateRecord) => Partial<PrivateRecord>) =>
      setHeld((before) => {
        const known = before.owner === owner ? before : emptyRecord(owner);
        return { ...known, ...next(known) };
      });
    const read = async () => {
      change(({ loading }) => ({ refreshing: !loading, ...NO_ERRORS }));
      const [driver, privateProfile, requests] = await Promise.all([
        outcomeOf(driverService.getMe(), 'Không tải được tài khoản.'),
        outcomeOf(readPrivateProfile(), 'Không tải được thông tin cá nhân.'),
        outcomeOf(driverService.listProfileChangeRequests().then(openRequest), 'Không tải được yêu cầu đang chờ.'),
      ]);
      if (!isCurrent() || running.current !== own) return;
      change((known) => ({
        driver: driver.error === null ? driver.value : known.driver,
        privateProfile: privateProfile.error === null ? privateProfile.value : known.privateProfile,
        pending: requests.error === null ? requests.value : known.pending,
        isKnown: known.isKnown || (driver.error === null && privateProfile.error === null),
        accountError: driver.error,
        privateError: privateProfile.error,
        requestsError: requests.error,
        loading: false,
        refreshing: false,
      }));
    };
    const own = { isCurrent, end: read() };
    running.current = own;
    own.end.finally(() => {
      if (running.current === own) running.current = null;
    });
    return own.end;
  }, [enabled, begin, owner]);

  useEffect(() => {
    void refresh();
    return () => {
      running.current = null;
      setHeld((before) => (before.refreshing ? { ...before, refreshing: false } : before));
      resetPullRefresh();
    };
  }, [refresh, resetPullRefresh]);

  useEffect(() => {
    const readAgain = () => {
      running.current = null; // what it reads may be out of date already
      void refresh();
    };
    const endings = [followSocket({ 'driver:availabilityChanged': readAgain }, readAgain), onReturnToApp(readAgain)];
    return () => {
      for (const end of endings) end();
    };
  }, [refresh]);

  const pullRefresh = useCallback(() => runPullRefresh(refresh), [runPullRefresh, refresh]);
  const record = held.owner === owner ? held : emptyRecord(owner);
  return { ...record, loading: enabled && record.loading, refresh, pullRefreshing, pullRefresh };
}

/** null: the driver has none yet, and may enter the first. */
async function readPrivateProfile(): Promise<PrivateProfile | null> {
  try {
    return await profileService.getPrivateProfile({ force: true });
  } catch (error) {
    if (extractApiErrorCode(error) === 'KYC_PROFILE_NOT_FOUND') return null;
    throw error;
  }
}

const openRequest = (requests: DriverProfileChangeRequest[]) => requests.find(isOpenChangeRequest) ?? null;

type Outcome<Value> = { value: Value; error: null } | { error: string };

const outcomeOf = <Value>(reading: Promise<Value>, fallback: string): Promise<Outcome<Value>> =>
  reading.then(
    (value) => ({ value, error: null }),
    (error) => ({ error: extractApiError(error, fallback) }),
  );
