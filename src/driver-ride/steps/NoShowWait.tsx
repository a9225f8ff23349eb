import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { useAppActive } from '@/core/screen/useAppActive';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { followNoShowWait, onReportNoShow, performNoShowCancel } from './noShow';
import { WaitingCustomerPopup } from './WaitingCustomerPopup';
import { loadWaitingCustomerPopups, rememberWaitingCustomerPopup } from './waitingCustomerPopups';

interface Props {
  opened: OpenedRide;
  /** Identifies the arrival. Each one needs another `key`. */
  arrival: string;
}

/** The driver waits at the pickup. Once they may leave without the rider, the popup opens by itself, once. */
export function NoShowWait({ opened, arrival }: Props) {
  const isFocused = useIsFocused();
  const isWatched = useAppActive() && isFocused;
  const noShow = useOpenedRideState(opened, (state) => state.noShow);
  const isIdle = useOpenedRideState(opened, ({ work, exit }) => work === null && exit === null);
  const [wasShown, setWasShown] = useWasShown(arrival);

  const isFollowed = isWatched && noShow === null;
  useEffect(() => (isFollowed ? followNoShowWait(opened) : undefined), [opened, isFollowed]);
  useEffect(() => () => opened.set({ noShow: null }), [opened]);

  const isDue = isWatched && isIdle && noShow === 'allowed' && wasShown === false;
  useEffect(() => {
    if (isDue) onReportNoShow(opened);
  }, [opened, isDue]);

  const close = () => {
    opened.set({ noShow: 'allowed' });
    setWasShown(true);
    // If this fails, the popup may open again after a restart.
    rememberWaitingCustomerPopup(arrival, 'no-show').catch(() => {});
  };
  const cancelRide = () => {
    close();
    void performNoShowCancel(opened);
  };
  return <WaitingCustomerPopup visible={isWatched && noShow === 'asked'} onWait={close} onCancelRide={cancelRide} />;
}

/** Null until the phone has answered. */
function useWasShown(arrival: string) {
  const [wasShown, setWasShown] = useState<boolean | null>(null);
  useEffect(() => {
    let isWanted = true;
    const take = (shown: boolean) => isWanted && setWasShown((known) => known ?? shown);
    loadWaitingCustomerPopups(arrival).then(
      (kinds) => take(kinds.has('no-show')),
      () => take(false),
    );
    return () => {
      isWanted = false;
    };
  }, [arrival]);
  return [wasShown, setWasShown] as const;
}
