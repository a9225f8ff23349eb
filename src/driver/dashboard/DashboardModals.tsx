import { useIsFocused } from '@react-navigation/native';
import { useContext, useEffect } from 'react';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { useLastShown } from '@/ui/controls/useLastShown';
import { useDriverStore } from '../dispatch/driverStore';
import { useHome } from './home';

const DevicePermissionIntro = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/maps/permissionIntroduction/DevicePermissionIntro')).DevicePermissionIntro;
});
const DriverOnlineBlockedModal = lazyScreen(
  async () => (await import('../panels/DriverOnlineBlockedModal')).DriverOnlineBlockedModal,
);
const QrReferralModal = lazyScreen(async () => (await import('@/wallet/invite/QrReferralModal')).QrReferralModal);

/** The dialogs of the home: an introduction to the permissions, what keeps the driver offline, the invite. */
export function DashboardModals() {
  const panel = useHome((home) => home.panel);
  const openPanel = useHome((home) => home.openPanel);
  const block = useHome((home) => home.block);
  const isStarting = useContext(StartupScreenLayout) !== null;
  const shownQr = useLastShown(panel === 'referralQr' ? panel : null); // loaded at the first press
  const shownBlock = useLastShown(block.block);

  return (
    <>
      {!isStarting && <Introduction />}
      {shownBlock && (
        <DriverOnlineBlockedModal
          {...shownBlock}
          visible={block.block !== null}
          onClose={block.close}
          onOpen={() => block.openOnlineBlockTarget(shownBlock.kind)}
        />
      )}
      {shownQr && <QrReferralModal visible={panel === shownQr} onClose={() => openPanel(null)} />}
    </>
  );
}

/** Introduces the permissions once nothing else on the home needs the driver's attention. */
function Introduction() {
  const isFocused = useIsFocused();
  const hasRelayOffer = useDriverStore((state) => state.pendingRelayOffer !== null);
  const serviceReady = useHome(({ gates }) => gates.serviceReady);
  const isOnRide = useHome(({ gates }) => gates.isOnRide);
  const isFree = useHome(({ request, panel, block }) => !request.busy && panel === null && !block.block);
  const onIntroduced = useHome((home) => home.onIntroduced);
  const isPossible = serviceReady && !isOnRide && !hasRelayOffer && isFree;

  // During a ride the introduction cannot be shown. It counts as done, so that the driver can stay online.
  useEffect(() => {
    if (serviceReady && isOnRide) onIntroduced();
  }, [serviceReady, isOnRide, onIntroduced]);
  return <DevicePermissionIntro role="driver" focused={isFocused} enabled={isPossible} onReady={onIntroduced} />;
}
