import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAppActive } from '@/core/screen/useAppActive';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { needsDriverProfileSupplement, type OnlineBlock } from '../panels/onlineBlocks';
import type { HomeRecord } from './driverRecord';
import { standingBlock } from './onlineRefusal';

export type HomeBlock = ReturnType<typeof useOnlineBlock>;

/**
 * The dialog that says why the driver gets no rides. It closes when the driver leaves the home, or when the reason is gone.
 * If the driver's record names a reason, the dialog opens by itself, once, as soon as `isFree`.
 */
export function useOnlineBlock(record: HomeRecord, isFree: boolean) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const account = useAuthStore(signedInAccount);
  const isFocused = useIsFocused();
  const isActive = useAppActive();
  const [block, setBlock] = useState<OnlineBlock | null>(null);
  const toldAccount = useRef<string | null>(null); // the account that has seen the dialog

  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog closes when either of them changes
  useEffect(() => setBlock(null), [isFocused, account]);

  const { onRefresh, driver } = record;
  useEffect(
    () =>
      onRefresh(({ driver: { eligibility } }) =>
        setBlock((shown) => {
          const isLifted =
            shown?.kind === 'profile'
              ? !needsDriverProfileSupplement(eligibility)
              : eligibility?.canReceiveRides === true;
          return isLifted ? null : shown;
        }),
      ),
    [onRefresh],
  );

  const actions = useMemo(
    () => ({
      show(next: OnlineBlock) {
        if (!navigation.isFocused()) return;
        toldAccount.current = signedInAccount(useAuthStore.getState());
        setBlock(next);
      },
      close: () => setBlock(null),
      openOnlineBlockTarget(kind: OnlineBlock['kind']) {
        setBlock(null);
        if (kind === 'wallet') navigation.navigate('DriverTopup');
        else navigation.navigate('DriverAccountSection', { section: 'private', detail: 'verification' });
      },
    }),
    [navigation],
  );

  const canTell = isFree && isFocused && isActive && !block;
  useEffect(() => {
    const standing = standingBlock(driver);
    if (driver && !standing) toldAccount.current = null;
    if (standing && canTell && toldAccount.current !== account) actions.show(standing);
  }, [driver, canTell, account, actions]);

  return useMemo(() => ({ ...actions, block }), [actions, block]);
}
