import { ActivityIndicator, Text } from 'react-native';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { COLORS } from '@/ui/theme/tokens';
import { DeliveryCodDriverSettings } from '../cod/DeliveryCodDriverSettings';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { ActionFailure } from '../parts/ActionFailure';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryHistory } from './DeliveryHistory';
import { DeliveryOffers } from './DeliveryOffers';
import { HubStart } from './HubStart';
import { useDeliveryHistory } from './useDeliveryHistory';
import { useHubAction } from './useHubAction';
import { WorkUnderWay } from './WorkUnderWay';

interface Props {
  driver?: boolean;
  /** Must stay the same function: a new one would render the whole history again. */
  open: (orderId: string) => void;
  openCod: () => void;
  /** Opens the driver's run. */
  openRun?: () => void;
  /** Opens the rider's booking form. */
  create?: () => void;
}

/** The start page for parcels, for riders and drivers: what can be done now, what is under way, and the history. */
export function DeliveryHub({ driver = false, open, openCod, openRun, create }: Props) {
  const role = driver ? 'driver' : 'rider';
  const action = useHubAction(role);
  const history = useDeliveryHistory(role, action);
  const { items, wasRead, reading, failure, hasMore, refresh, loadMore } = history;
  const storeError = useDeliveryStore((state) => state.error);
  const error = failure || storeError;
  const showWork = ({ id, status }: DeliveryOrder) => {
    const isRunKnown = useDeliveryStore.getState().run !== null; // if not, the next step is on the page of the order
    if (openRun && isRunKnown && deliveryIsOpen(status)) openRun();
    else open(id);
  };

  return (
    <KeyboardForm
      contentContainerStyle={deliveryStyles.content}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh'} onRefresh={refresh} />}
    >
      <HubStart action={action} create={create} />
      <ActionFailure text={action.error} />
      <WorkUnderWay open={open} openRun={openRun} />
      {driver && <DeliveryOffers action={action} showWork={showWork} />}
      <CodButton onPress={openCod} />
      {driver && <CashForAdvances />}
      <ErrorText text={error} />
      <Text role="heading" aria-level={2} style={deliveryStyles.subtitle}>
        Lịch sử giao hàng
      </Text>
      <DeliveryHistory orders={items} open={open} />
      {wasRead && !reading && !error && !action.error && items.length === 0 && (
        <Text style={deliveryStyles.empty}>Chưa có đơn giao hàng.</Text>
      )}
      {reading && reading !== 'refresh' && <ActivityIndicator color={COLORS.primary} />}
      {hasMore && (
        <Button title="Xem thêm" variant="outline" disabled={reading !== null} onPress={() => void loadMore()} />
      )}
    </KeyboardForm>
  );
}

function CodButton({ onPress }: { onPress: () => void }) {
  const hasCod = useDeliveryStore((state) => state.cod?.ready);
  return hasCod && <Button title="Theo dõi tiền COD" variant="outline" onPress={onPress} />;
}

function CashForAdvances() {
  const state = useDeliveryStore(({ codDriverState }) => codDriverState);
  return (
    state && (
      <AccountDetailsAccordion title="Tiền mặt ứng COD" icon="cash-outline">
        <DeliveryCodDriverSettings state={state} />
      </AccountDetailsAccordion>
    )
  );
}
