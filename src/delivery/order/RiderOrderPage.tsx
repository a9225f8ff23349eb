import { Text, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { DeliveryCodCard } from '../cod/DeliveryCodCard';
import { useCodExceptionForm } from '../cod/useCodExceptionForm';
import { deliveryOrderView } from '../model/deliveryOrderView';
import { deliveryStyles } from '../parts/deliveryStyles';
import { callContact } from './callContact';
import { DeliveryFee } from './DeliveryFee';
import { DeliveryOrderInfo, DeliveryTimeline } from './DeliveryOrderInfo';
import { DeliveryOrderMap } from './DeliveryOrderMap';
import { DeliveryStatusCard } from './DeliveryStatusCard';
import { DeliverySupportSection } from './DeliverySupportSection';
import type { OrderPageProps } from './orderPage';
import { useDeliveryCommands } from './useDeliveryCommands';

/** A parcel for the rider who has booked it. */
export function RiderOrderPage({ order, error, setOrder, refresh }: OrderPageProps) {
  const commands = useDeliveryCommands({ order, isDriver: false, setOrder, refresh });
  const report = useCodExceptionForm(order, refresh);
  const support = { order, isDriver: false, view: deliveryOrderView(order, null, false), commands, report };
  const failure = commands.error || error;
  return (
    <KeyboardForm style={deliveryStyles.root} contentContainerStyle={deliveryStyles.content}>
      <DeliveryStatusCard order={order} isDriver={false} />
      {failure ? (
        <Text role="alert" style={deliveryStyles.error}>
          {failure}
        </Text>
      ) : null}
      {error ? (
        <Button title="Tải lại trạng thái" variant="outline" disabled={commands.busy} onPress={() => void refresh()} />
      ) : null}
      <View style={deliveryStyles.card}>
        <DeliveryFee order={order} isDriver={false} />
      </View>
      <DeliveryCodCard
        order={order}
        driver={false}
        canOperate={support.view.canHandleMoney}
        disabled={commands.busy}
        onOrder={commands.takeOrder}
        refresh={refresh}
      />
      <DeliverySupportSection isUrgent {...support} />
      <DeliveryOrderMap order={order} />
      <View style={deliveryStyles.card}>
        <DeliveryOrderInfo
          order={order}
          isDriver={false}
          onCall={(phone) => void callContact(phone, commands.explain)}
        />
      </View>
      <DeliverySupportSection isUrgent={false} {...support} />
      <DeliveryTimeline order={order} />
    </KeyboardForm>
  );
}
