import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { Text, View } from 'react-native';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { DriverLocationSample } from '@/core/geo/locationFreshness';
import { laterInFront } from '@/core/screen/laterInFront';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { useAuthStore } from '@/core/session/authStore';
import { nearbyProximityTarget } from '@/rides/record/proximityTarget';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { DeliveryCodCard } from '../cod/DeliveryCodCard';
import { deliveryOrderView } from '../model/deliveryOrderView';
import { deliveryProximityTarget } from '../model/deliveryProximityTarget';
import type { DeliveryOrder, DeliveryRun } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryStore } from '../store/deliveryStore';
import { callContact } from './callContact';
import { DeliveryCommandControls, SenderFeeButton } from './DeliveryCommandControls';
import { DeliveryFee } from './DeliveryFee';
import { DeliveryOrderInfo, DeliveryTimeline } from './DeliveryOrderInfo';
import { DeliveryOrderMap } from './DeliveryOrderMap';
import { DeliveryStatusCard } from './DeliveryStatusCard';
import { DeliveryStopCard } from './DeliveryStopCard';
import { DeliverySupportSection } from './DeliverySupportSection';
import type { OrderPageProps } from './orderPage';
import { createOwnPosition, type OwnPosition, useOwnPosition } from './ownPosition';
import { useDeliveryCommands } from './useDeliveryCommands';

/** Reports where the driver is, while `enabled`; `onFix` hears of each position that is worth something. */
export type UseLocationSync = (
  enabled: boolean,
  sessionKey: string | null | undefined,
  onAvailability?: (isAvailable: boolean) => void,
  onFix?: (fix: DriverLocationSample) => void,
) => { pushLocation(fix: DriverLocationSample): unknown };

const reportNothing: UseLocationSync = () => ({ pushLocation() {} });

interface Props extends OrderPageProps {
  useLocationSync?: UseLocationSync;
}

/** A parcel for the driver who carries it. The next step, and the place to go to, come first. */
export function DriverOrderPage({ order, error, setOrder, refresh, useLocationSync = reportNothing }: Props) {
  const run = useDeliveryStore((state) => state.run);
  const commands = useDeliveryCommands({ order, isDriver: true, setOrder, refresh });
  const isOpen = deliveryIsOpen(order.status);
  const [own] = useState(createOwnPosition);
  const sync = useLocationSync(
    useIsFocused() && isOpen,
    useAuthStore((state) => state.token),
    undefined,
    (fix) => own.setState({ fix }),
  );

  // The answer to a step comes before the run that goes with it. Until then the page stays as it is, and waits.
  const isCatchingUp = commands.busy && run !== null && run.version < (order.runVersion ?? 0);
  const view = deliveryOrderView(order, isCatchingUp ? { ...run, version: order.runVersion ?? 0 } : run, true);
  const isWaiting = isOpen && !view.isAtCurrentStop;
  const failure = commands.error || error;
  const support = { order, isDriver: true, view, commands, refresh };
  const call = (phone: string) => void callContact(phone, commands.explain);
  const reload = () => {
    void refresh();
    void useDeliveryStore.getState().refresh('driver');
  };
  useCatchUp(order, run, reload);
  return (
    <KeyboardForm style={deliveryStyles.root} contentContainerStyle={deliveryStyles.content}>
      <DeliveryStatusCard order={order} isDriver />
      {failure ? (
        <Text role="alert" style={deliveryStyles.error}>
          {failure}
        </Text>
      ) : null}
      {view.stop && <DeliveryStopCard order={order} stop={view.stop} onCall={call} />}
      {isWaiting && (
        <Text style={deliveryStyles.muted}>
          {run?.currentStop
            ? 'Đơn này chưa đến lượt lấy/giao. Xem điểm hiện tại trong chuyến.'
            : 'Đang đồng bộ điểm tiếp theo. Tải lại nếu chưa thấy thao tác.'}
        </Text>
      )}
      {(isWaiting || error) && (
        <Button title="Tải lại trạng thái" variant="outline" disabled={commands.busy} onPress={reload} />
      )}
      {order.cod ? (
        <DeliveryCodCard
          order={order}
          driver
          canOperate={view.canHandleMoney}
          disabled={commands.busy}
          onOrder={commands.takeOrder}
          refresh={refresh}
        />
      ) : (
        <View style={deliveryStyles.card}>
          <DeliveryFee order={order} isDriver />
        </View>
      )}
      <DeliveryCommandControls order={order} view={view} commands={commands} />
      <DeliverySupportSection isUrgent {...support} />
      <SenderFeeButton order={order} view={view} commands={commands} />
      {run?.id === order.runId && run.orders.length > 1 && <RunOrderButton />}
      {view.isAtCurrentStop && <NearbyPoint order={order} own={own} />}
      <DeliveryOrderMap order={order} own={own} onOwnPosition={sync.pushLocation} />
      <AccountDetailsAccordion title="Thông tin đơn và các điểm" icon="cube-outline">
        <DeliveryOrderInfo order={order} isDriver onCall={call} />
      </AccountDetailsAccordion>
      {order.cod && (
        <AccountDetailsAccordion title="Cước và thu nhập" icon="receipt-outline">
          <DeliveryFee order={order} isDriver />
        </AccountDetailsAccordion>
      )}
      <DeliverySupportSection isUrgent={false} {...support} />
      <DeliveryTimeline order={order} />
    </KeyboardForm>
  );
}

/**
 * Order and run come by themselves, and word of one may get lost. When they go on telling different things, both are read
 * again.
 */
function useCatchUp({ status, runVersion }: DeliveryOrder, run: DeliveryRun | null, reload: () => void) {
  const readBoth = useEffectEvent(reload);
  const difference = deliveryIsOpen(status) && run?.version !== runVersion ? `${run?.version}:${runVersion}` : null;
  useEffect(() => {
    if (difference) return laterInFront(CATCH_UP_MS, () => readBoth());
  }, [difference]);
}

const CATCH_UP_MS = 2_000;

function RunOrderButton() {
  const open = () => {
    if (rootNavigationRef.isReady()) rootNavigationRef.navigate('DriverDeliveryRun');
  };
  return <Button title="Xem thứ tự lấy / giao" variant="outline" onPress={open} />;
}

/** Tells the driver that they are about to arrive. */
function NearbyPoint({ order, own }: { order: DeliveryOrder; own: OwnPosition }) {
  const near = nearbyProximityTarget(deliveryProximityTarget(order), useOwnPosition(own), isSimulatorRuntime());
  return near && <Text style={[deliveryStyles.card, deliveryStyles.subtitle]}>{near.title}</Text>;
}
