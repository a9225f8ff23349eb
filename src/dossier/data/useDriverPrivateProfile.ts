import { extractApiError, extractApiErrorCode } from '@/core/api/apiErrors';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { Visit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import { driverService, isOpenChangeRequest } from '@/rides/service/driverService';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import { type PrivateProfile, profileService } from '@/wallet/profileService';

/** Operators change all three records. This event comes after a change. */
const RECORD = { subject: 'driver-private-profile', events: { 'driver:availabilityChanged': () => true } };

/**
 * What the driver's account pages show beside the dossier: the driver's record, the private profile and an open change
 * request. Each of the three has an error of its own, and does not wait for the others.
 */
export function useDriverPrivateProfile() {
  const driver = useServerRecord({ ...RECORD, read: ({ signal }) => driverService.getMe({ signal }) });
  const privateProfile = useServerRecord({ ...RECORD, read: readPrivateProfile });
  const requests = useServerRecord({
    ...RECORD,
    read: ({ signal }) => driverService.listProfileChangeRequests(signal),
  });
  const records = [driver, privateProfile, requests];

  const account = useAuthStore((state) => state.profile?.id);
  const { pullRefreshing, runPullRefresh } = usePullToRefresh(`${account}`);
  const refresh = () => Promise.all(records.map((record) => record.refresh()));

  const isReading = records.some((record) => record.loading);
  const loading = records.some((record) => record.loading && record.value === null && record.error === null);
  return {
    driver: driver.value,
    /** Empty if the driver has none yet. */
    privateProfile: privateProfile.value,
    /** A request on which an operator has not decided yet. */
    pending: requests.value?.find(isOpenChangeRequest) ?? null,
    /** True during the first read. */
    loading,
    /** True during a later read. */
    refreshing: isReading && !loading,
    accountError: errorOf(driver, 'Không tải được tài khoản.'),
    privateError: errorOf(privateProfile, 'Không tải được thông tin cá nhân.'),
    requestsError: errorOf(requests, 'Không tải được yêu cầu đang chờ.'),
    refresh,
    pullRefreshing,
    pullRefresh: () => runPullRefresh(refresh),
  };
}

async function readPrivateProfile({ signal }: Visit): Promise<PrivateProfile> {
  try {
    return await profileService.getPrivateProfile({ signal });
  } catch (error) {
    if (extractApiErrorCode(error) === 'KYC_PROFILE_NOT_FOUND') return {};
    throw error;
  }
}

const errorOf = ({ error }: { error: unknown }, fallback: string) =>
  error === null ? null : extractApiError(error, fallback);
