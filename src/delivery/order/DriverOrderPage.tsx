import { useIsFocused } from '@react-navigation/native';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { DriverLocationSample } from '@/core/geo/locationFreshness';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { nearbyProximityTarget } from '@/rides/record/proximityTarget';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { DeliveryCodCard } from '../cod/DeliveryCodCard';
import { useCodExceptionForm } from '../cod/useCodExceptionForm';
import { deliveryProximityTarget } from '../model/deliveryProximityTarget';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { ActionFailure } from '../parts/ActionFailure';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { useDeliveryStore } from '../store/deliveryStore';
import { openWork } from '../store/openWork';
import { CurrentStopButton } from './CurrentStopButton';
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
import { ReloadButton } from './ReloadButton';
import { useDeliveryCommands } from './useDeliveryCommands';
import { useDriverView } from './useDriverView';
import { useIsSupportHigh } from './useIsSupportHigh';

/** Reports the driver's position while `enabled`. `onFix` gets each usable position. */
export type UseLocationSync = (
  enabled: boolean,
  account: string | null,
  onAvailability?: (isAvailable: boolean) => void,
  onFix?: (fix: DriverLocationSample) => void,
) => { pushLocation(fix: DriverLocationSample): unknown };

const reportNothing: UseLocationSync = () => ({ pushLocation() {} });

const WAITING = {
  turn: 'Đơn này chưa đến lượt lấy/giao. Xem điểm hiện tại trong chuyến.',
  run: 'Đang đồng bộ điểm tiếp theo. Tải lại nếu chưa thấy thao tác.',
};

interface Props extends OrderPageProps {
  useLocationSync?: UseLocationSync;
}

/** The page of a parcel for its driver. The next step and the destination come first. */
export function DriverOrderPage({ order, error, setOrder, refresh, useLocationSync = reportNothing }: Props) {
  const reload = () => Promise.all([refresh(), useDeliveryStore.getState().refresh('driver')]);
  const { view, shownOrder, isSettling, run } = useDriverView(order, reload);
  const own = useDeliveryCommands({ order, isDriver: true, setOrder, refresh });
  const commands = { ...own, busy: own.busy || isSettling };
  const [position] = useState(createOwnPosition);
  const sync = useLocationSync(
    useIsFocused() && deliveryIsOpen(order.status),
    useAuthStore(signedInAccount),
    undefined,
    (fix) => position.setState({ fix }),
  );

  const waitsFor = isSettling && view.waitsFor === 'run' ? null : view.waitsFor;
  const report = useCodExceptionForm(order, error, refresh);
  const isSupportHigh = useIsSupportHigh(view.isSupportUrgent, commands, report);
  const support = { order, isDriver: true, view, commands, report };
  const isBehindAnother = run?.id === order.runId && run.currentStop?.orderId !== order.id;
  return (
    <KeyboardForm
      style={deliveryStyles.root}
      contentContainerStyle={[deliveryStyles.content, styles.dense]}
      scrollContentKey={commands.doneCount} // scrolls up to the next destination
    >
      <DeliveryStatusCard order={order} isDriver />
      {commands.error ? <ActionFailure text={commands.error} /> : <ErrorText text={error} />}
      {view.stop && <DeliveryStopCard order={order} stop={view.stop} onCall={callContact} />}
      {waitsFor && <Text style={deliveryStyles.muted}>{WAITING[waitsFor]}</Text>}
      {isBehindAnother && view.waitsFor !== 'run' && !view.step && <CurrentStopButton run={run} />}
      {(waitsFor || error) && <ReloadButton disabled={commands.busy} onReload={reload} />}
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
        <View style={deliveryStyles.briefCard}>
          <DeliveryFee order={order} isDriver />
        </View>
      )}
      <DeliveryCommandControls order={shownOrder} view={view} commands={commands} />
      {isSupportHigh && <DeliverySupportSection isUrgent {...support} />}
      <SenderFeeButton order={order} view={view} commands={commands} />
      {run?.id === order.runId && run.orders.length > 1 && <RunOrderButton />}
      {view.isAtCurrentStop && <NearbyPoint order={order} own={position} />}
      <DeliveryOrderMap order={order} own={position} onOwnPosition={sync.pushLocation} />
      <AccountDetailsAccordion title="Thông tin đơn và các điểm" icon="cube-outline">
        <DeliveryOrderInfo order={order} isDriver onCall={callContact} />
      </AccountDetailsAccordion>
      {order.cod && (
        <AccountDetailsAccordion title="Cước và thu nhập" icon="receipt-outline">
          <DeliveryFee order={order} isDriver />
        </AccountDetailsAccordion>
      )}
      {!isSupportHigh && <DeliverySupportSection {...support} />}
      <DeliveryTimeline order={order} />
    </KeyboardForm>
  );
}

const RunOrderButton = () => (
  <Button title="Xem thứ tự lấy / giao" variant="outline" onPress={() => openWork('DriverDeliveryRun')} />
);

/** Tells the driver that they are about to arrive. */
function NearbyPoint({ order, own }: { order: DeliveryOrder; own: OwnPosition }) {
  const near = nearbyProximityTarget(deliveryProximityTarget(order), useOwnPosition(own), isSimulatorRuntime());
  return near && <Text style={[deliveryStyles.card, deliveryStyles.subtitle]}>{near.title}</Text>;
}

/** The destination and the next step should fit on the first screen of a small phone. */
const styles = StyleSheet.create({ dense: { paddingTop: 8, gap: 6 } });
