import { View } from 'react-native';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { DeliveryCodCard } from '../cod/DeliveryCodCard';
import { useCodExceptionForm } from '../cod/useCodExceptionForm';
import { deliveryOrderView } from '../model/deliveryOrderView';
import { ActionFailure } from '../parts/ActionFailure';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { callContact } from './callContact';
import { DeliveryFee } from './DeliveryFee';
import { DeliveryOrderInfo, DeliveryTimeline } from './DeliveryOrderInfo';
import { DeliveryOrderMap } from './DeliveryOrderMap';
import { DeliveryStatusCard } from './DeliveryStatusCard';
import { DeliverySupportSection } from './DeliverySupportSection';
import type { OrderPageProps } from './orderPage';
import { ReloadButton } from './ReloadButton';
import { useDeliveryCommands } from './useDeliveryCommands';
import { useIsSupportHigh } from './useIsSupportHigh';

/** The page of a parcel for its rider. */
export function RiderOrderPage({ order, error, setOrder, refresh }: OrderPageProps) {
  const commands = useDeliveryCommands({ order, isDriver: false, setOrder, refresh });
  const view = deliveryOrderView(order, null, false);
  const report = useCodExceptionForm(order, error, refresh);
  const isSupportHigh = useIsSupportHigh(view.isSupportUrgent, commands, report);
  const support = { order, isDriver: false, view, commands, report };
  return (
    <KeyboardForm
      style={deliveryStyles.root}
      contentContainerStyle={deliveryStyles.content}
      scrollContentKey={commands.doneCount} // scrolls up to the new status
    >
      <DeliveryStatusCard order={order} isDriver={false} />
      {commands.error ? <ActionFailure text={commands.error} /> : <ErrorText text={error} />}
      {error && <ReloadButton disabled={commands.busy} onReload={refresh} />}
      <View style={deliveryStyles.briefCard}>
        <DeliveryFee order={order} isDriver={false} />
      </View>
      <DeliveryCodCard
        order={order}
        driver={false}
        canOperate={view.canHandleMoney}
        disabled={commands.busy}
        onOrder={commands.takeOrder}
        refresh={refresh}
      />
      {isSupportHigh && <DeliverySupportSection isUrgent {...support} />}
      <DeliveryOrderMap order={order} />
      <View style={deliveryStyles.card}>
        <DeliveryOrderInfo order={order} isDriver={false} onCall={callContact} />
      </View>
      {!isSupportHigh && <DeliverySupportSection {...support} />}
      <DeliveryTimeline order={order} />
    </KeyboardForm>
  );
}
