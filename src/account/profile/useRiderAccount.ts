import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { isCancel } from 'axios';
import { useCallback, useEffect, useRef, useState } from 'react';
import { extractApiError } from '@/core/api/apiErrors';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { showAlert } from '@/platform/alert';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import { type AccountProfile, profileService } from '@/wallet/profileService';

/**
 * The rider's account on its tab. What the phone has stored is shown at once, then what the server says. It is read
 * when the tab is first opened, at each return to it, and when the rider pulls to refresh.
 */
export function useRiderAccount() {
  const profile = useAuthStore((state) => state.profile);
  const navigation = useNavigation();
  const { pullRefreshing, runPullRefresh } = usePullToRefresh(`${profile?.id}`);
  const [account, setAccount] = useState<AccountProfile | null>(profile);
  const [loading, setLoading] = useState(profile === null);
  const changes = useRef(0);
  const isFirstVisit = useRef(true);

  // After a changed phone number, the session has the new one first.
  const phone = profile?.phone;
  useEffect(() => {
    if (phone !== undefined) setAccount((before) => before && { ...before, phone });
  }, [phone]);

  /** Makes `read` ignore the answers to readings that began before this change. */
  const markChanged = useCallback(() => {
    changes.current += 1;
  }, []);

  const read = useCallback(async (force: boolean): Promise<AccountProfile | null> => {
    const known = changes.current;
    try {
      const answer = await profileService.getMe({ force });
      return known === changes.current ? answer : null;
    } catch (error) {
      if (known !== changes.current) return null;
      throw error;
    }
  }, []);

  /** Also updates the session, because the whole app shows its name and picture. */
  const load = useCallback(
    async (force: boolean) => {
      try {
        const newer = await read(force);
        if (newer) {
          setAccount(newer);
          updateSession(newer);
        }
      } catch (error) {
        if (!isCancel(error) && navigation.isFocused())
          showAlert('Lỗi', extractApiError(error, 'Không tải được hồ sơ.'));
      } finally {
        setLoading(false);
      }
    },
    [navigation, read],
  );

  useFocusEffect(
    useCallback(() => {
      if (isFirstVisit.current) {
        isFirstVisit.current = false;
        void load(false);
        return;
      }
      let isHere = true;
      const show = (newer: AccountProfile | null) => {
        if (isHere && newer) setAccount(newer);
      };
      read(false).then(show, () => {}); // if it fails, the page keeps what it shows
      return () => {
        isHere = false;
      };
    }, [load, read]),
  );

  /** Adds to the account that is shown, because the session's profile has no balance. */
  const take = useCallback(
    (changed: UserProfile) => {
      markChanged();
      setAccount((before) => ({ ...before, ...changed }));
    },
    [markChanged],
  );

  const refresh = () => void runPullRefresh(() => load(true));
  const shown: AccountProfile | null = account ?? profile;
  return { account: shown, loading, refreshing: pullRefreshing, refresh, markChanged, take };
}

function updateSession({ id, role, name, phone, referralCode, avatar, requiresInitialPin }: AccountProfile): void {
  const pin = requiresInitialPin === undefined ? {} : { requiresInitialPin };
  void useAuthStore.getState().syncProfile({ id, role, name, phone, referralCode, avatar, ...pin });
}
