import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAppActive } from '@/core/screen/useAppActive';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { needsDriverProfileSupplement, type OnlineBlock, profileBlockReason } from '../panels/onlineBlocks';
import type { HomeRecord } from './useDriverRecord';

export type HomeBlock = ReturnType<typeof useOnlineBlock>;

/**
 * The dialog that tells a driver what keeps them offline. It goes with the driver's attention and with its reason, and
 * about the dossier it opens once by itself, when `isFree` says that nothing else is going on.
 */
export function useOnlineBlock(record: HomeRecord, isFree: boolean) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const account = useAuthStore(signedInAccount);
  const isFocused = useIsFocused();
  const isActive = useAppActive();
  const [block, setBlock] = useState<OnlineBlock | null>(null);
  const shownProfileBlockIn = useRef<string | null>(null); // the account's session

  // biome-ignore lint/correctness/useExhaustiveDependencies: no block outlives a change of either
  useEffect(() => setBlock(null), [isFocused, account]);

  const { onRefresh, driver } = record;
  useEffect(
    () =>
      onRefresh(({ driver: { eligibility, isOnline } }) =>
        setBlock((shown) => {
          const isLifted =
            shown?.kind === 'profile'
              ? !needsDriverProfileSupplement(eligibility)
              : isOnline || eligibility?.canReceiveRides === true;
          return isLifted ? null : shown;
        }),
      ),
    [onRefresh],
  );

  const actions = useMemo(() => {
    const show = (next: OnlineBlock) => {
      if (!navigation.isFocused()) return;
      if (next.kind === 'profile') shownProfileBlockIn.current = signedInAccount(useAuthStore.getState());
      setBlock(next);
    };
    return {
      show,
      showProfileBlock: (message: string | null | undefined) =>
        show({ kind: 'profile', reason: profileBlockReason(message) }),
      close: () => setBlock(null),
      openOnlineBlockTarget(kind: OnlineBlock['kind']) {
        setBlock(null);
        if (kind === 'wallet') navigation.navigate('DriverTopup');
        else navigation.navigate('DriverAccountSection', { section: 'private', detail: 'verification' });
      },
    };
  }, [navigation]);

  const needsSupplement = needsDriverProfileSupplement(driver?.eligibility);
  const message = driver?.eligibility?.message;
  const isDue = needsSupplement && isFree && isFocused && isActive && !block;
  useEffect(() => {
    if (driver && !needsSupplement) shownProfileBlockIn.current = null;
    if (isDue && shownProfileBlockIn.current !== account) actions.showProfileBlock(message);
  }, [driver, needsSupplement, isDue, message, account, actions]);

  return useMemo(() => ({ ...actions, block }), [actions, block]);
}
