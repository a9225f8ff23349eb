import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { Button } from '@/ui/controls/Button';
import { deliveryStyles } from '../parts/deliveryStyles';
import { deliveryService } from '../store/deliveryService';
import { useDeliveryStore } from '../store/deliveryStore';
import type { HubAction } from './useHubAction';

/** Whether there are deliveries at the moment, and how to begin: the rider books, the driver lets themselves be asked. */
export function HubStart({ action, create }: { action: HubAction; create?: () => void }) {
  const ready = useDeliveryStore((state) => state.ready);
  const available = useDeliveryStore((state) => state.available);
  const loaded = useDeliveryStore((state) => state.loaded);
  const hasOrder = useDeliveryStore((state) => state.active !== null);

  return (
    <View style={deliveryStyles.card}>
      <Text role="heading" aria-level={1} style={deliveryStyles.title}>
        Giao hàng
      </Text>
      {loaded && !ready && <Text style={deliveryStyles.muted}>Giao hàng chưa sẵn sàng.</Text>}
      {ready && !available && <Text style={deliveryStyles.muted}>Tạm ngưng nhận đơn mới.</Text>}
      {create ? (
        <Button title="Đặt giao hàng" disabled={!ready || !available || hasOrder} onPress={create} />
      ) : (
        loaded && <DriverSwitch action={action} />
      )}
    </View>
  );
}

function DriverSwitch({ action }: { action: HubAction }) {
  const isEligible = useDeliveryStore((state) => state.driverState?.eligible);
  const isEnabled = useDeliveryStore((state) => state.driverState?.enabled);
  const [wanted, setWanted] = useState<boolean | null>(null); // until the server has it

  const change = async (next: boolean) => {
    setWanted(next);
    await action.run(() => deliveryService.enabled(next));
    setWanted(null);
  };

  if (!isEligible) {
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
        value={wanted ?? isEnabled}
        disabled={action.busy}
        onValueChange={(next) => void change(next)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  switch: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  label: { flex: 1 },
});
