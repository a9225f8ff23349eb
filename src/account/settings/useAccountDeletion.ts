import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import { extractApiError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { UserRole } from '@/core/config/appVariant';
import { hooks } from '@/core/hooks';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { startVisit, type Visit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import { onAppState } from '@/platform/appState';
import {
  type DriverDeletionBalances,
  deletionBalancesNeedResolution,
  readDriverDeletionBalances,
} from './driverDeletionBalances';
import { isConfirmed } from './isConfirmed';

export type DeletionPhase = 'idle' | 'checking' | 'confirming' | 'deleting';

const FIRST_QUESTION = {
  title: 'Xoá tài khoản?',
  text: 'Tài khoản và hồ sơ sẽ bị xoá. Lịch sử chuyến, đối soát bắt buộc có thể được lưu theo quy định. Không thể hoàn tác.',
  no: 'Huỷ',
  yes: 'Tiếp tục',
};
const LAST_QUESTION = {
  title: 'Xác nhận lần cuối',
  text: 'Bạn chắc chắn muốn xoá vĩnh viễn tài khoản này?',
  no: 'Không',
  yes: 'Xoá tài khoản',
};

/**
 * Deletes the account after two questions. A driver's wallets must be settled, before the first question and after the
 * last. If the user leaves the page or the app before that, nothing is deleted. The deletion itself is not aborted.
 */
export function useAccountDeletion(role: UserRole) {
  const beginOnPage = usePermissionAction(role);
  const token = useAuthStore((state) => state.token);
  const isRunning = useRef(false);
  const [phase, setPhase] = useState<DeletionPhase>('idle');
  const [blockedBalances, setBlockedBalances] = useState<DriverDeletionBalances | null>(null);
  const dismissBlocked = useCallback(() => setBlockedBalances(null), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the balances are those of one session, seen on one visit
  useFocusEffect(useCallback(() => dismissBlocked, [dismissBlocked, role, token]));

  const isSettled = async ({ signal, isCurrent }: Visit): Promise<boolean> => {
    if (role !== 'driver') return true;
    setPhase('checking');
    const balances = await readDriverDeletionBalances(signal);
    if (!isCurrent()) return false;
    const isBlocked = deletionBalancesNeedResolution(balances);
    if (isBlocked) setBlockedBalances(balances);
    return !isBlocked;
  };

  const isWanted = async (visit: Visit): Promise<boolean> => {
    if (!(await isSettled(visit))) return false;
    setPhase('confirming');
    const { isCurrent } = visit;
    const agrees = (await isConfirmed(FIRST_QUESTION, isCurrent)) && (await isConfirmed(LAST_QUESTION, isCurrent));
    return agrees && isSettled(visit);
  };

  const requestDeletion = async (): Promise<void> => {
    const { profile } = useAuthStore.getState();
    if (isRunning.current || !token || !profile?.id || profile.role !== role) return;
    const { signal, shouldContinue } = beginOnPage();
    const attempt = startVisit(shouldContinue);
    const stopWatchingApp = onAppState((state) => {
      if (state === 'background') attempt.end();
    });
    let isConcerned = attempt.isCurrent;
    isRunning.current = true;
    dismissBlocked();
    try {
      if (await isWanted({ signal, isCurrent: attempt.isCurrent })) {
        setPhase('deleting');
        isConcerned = captureApiAuthSession();
        await useAuthStore.getState().deleteAccount();
        if (role === 'driver') stopOffersOf(profile.id);
      }
    } catch (error) {
      const text = extractApiError(error, 'Chưa kiểm tra được tài khoản. Vui lòng thử lại.');
      const isHere = attempt.isCurrent();
      // On another page, the message has to say what it is about.
      const message = isHere ? text : `Chưa xoá được tài khoản. ${text}`;
      await showQueuedAlert('Chưa xoá được', message, { isCurrent: isConcerned });
    } finally {
      stopWatchingApp();
      attempt.end();
      isRunning.current = false;
      setPhase('idle');
    }
  };

  return { busy: phase !== 'idle', phase, blockedBalances, requestDeletion, dismissBlocked };
}

/** Does nothing if another account has signed in since. */
function stopOffersOf(driverId: string): void {
  const { token, profile } = useAuthStore.getState();
  if (!token || profile?.id === driverId) hooks.stopDispatch();
}
