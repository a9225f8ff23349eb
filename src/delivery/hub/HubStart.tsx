/*
 * Draws the hub's first card from the store, and chooses its action by whether `create` is passed:
 * a booking button with it, the driver's switch without it. The switch sends a change through the
 * hub's shared action, which reads the store again afterwards. Until the store holds a new driver
 * state, the switch shows what the driver chose.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { Button } from '@/ui/controls/Button';
import { deliveryStyles } from '../parts/deliveryStyles';
import { deliveryService } from '../store/deliveryService';
import type { DeliveryState } from '../store/deliveryState';
import { useDeliveryStore } from '../store/deliveryStore';
import type { HubAction } from './useHubAction';

/**
 * Says whether the service takes parcels at the moment, and has the first action: riders book a parcel, drivers switch
 * offers on.
 */
export function HubStart({ action, create }: { action: HubAction; create?: () => void }) {
  const ready = useDeliveryStore((state) => state.ready);
  const available = useDeliveryStore((state) => state.available);
  const loaded = useDeliveryStore((state) => state.loaded);
  const hasOrder = useDeliveryStore((state) => state.active !== null);
  // With the service ready, a null driverState means that it has not been read. The switch is held
  // back then, because DriverSwitch would tell the driver that they lack the rights.
  const isSwitchRead = useDeliveryStore((state) => !state.ready || state.driverState !== null);

  return (
    <View style={deliveryStyles.card}>
      <Text role="heading" aria-level={1} style={deliveryStyles.title}>
        Giao hàng
      </Text>
      {loaded && !ready && <Text style={deliveryStyles.muted}>Giao hàng chưa sẵn sàng.</Text>}
      {ready && !available && <Text style={deliveryStyles.muted}>Tạm ngưng nhận đơn mới.</Text>}
      {create ? (
        <Button title="Đặt giao hàng" disabled={!loaded || !ready || !available || hasOrder} onPress={create} />
      ) : (
        loaded && isSwitchRead && <DriverSwitch action={action} />
      )}
    </View>
  );
}

function DriverSwitch({ action }: { action: HubAction }) {
  const driverState = useDeliveryStore((state) => state.driverState);
  // Keeps the chosen position together with the driverState object that it was chosen against. A
  // new object in the store ends the override by itself, so nothing has to reset it.
  const [change, setChange] = useState<{ to: boolean; from: typeof driverState } | null>(null);
  const isChanged = change?.from === driverState; // the store has not read the new value yet

  const turn = async (to: boolean) => {
    setChange({ to, from: driverState });
    // The object must be new as well as show the wanted value, so that the state from before the
    // press cannot pass as proof.
    const isDoneIn = (news: DeliveryState) => news.driverState !== driverState && news.driverState?.enabled === to;
    // Goes back to the previous change instead of null, because the store may not have read that
    // one yet. If switching off succeeded and switching on is then refused, the switch returns to
    // off.
    if (!(await action.run(() => deliveryService.enabled(to), { isDoneIn }))) setChange(change);
  };

  if (!driverState?.eligible) {
    return (
      <Text style={deliveryStyles.body}>
        Nhận đơn dành cho tài xế xe máy đã được mở quyền. Bạn vẫn xem được đơn cũ.
      </Text>
    );
  }
  return (
    <View style={styles.switch}>
      <Text style={[deliveryStyles.body, styles.label]}>Nhận giao hàng</Text>
      <AppSwitch
        aria-label="Nhận giao hàng"
        value={isChanged ? change.to : driverState.enabled}
        disabled={action.busy}
        onValueChange={(to) => void turn(to)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  switch: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  label: { flex: 1 },
});
