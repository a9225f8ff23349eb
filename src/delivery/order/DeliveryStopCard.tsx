import { useEffect, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { openExternalMaps } from '@/maps/routing/externalMaps';
import { Button } from '@/ui/controls/Button';
import type { DeliveryOrder, DeliveryStopKind } from '../model/deliveryRecords';
import { deliveryStopInfo } from '../model/deliveryStops';
import { deliveryStyles } from '../parts/deliveryStyles';
import { canCall } from './callContact';

interface Props {
  order: DeliveryOrder;
  stop: DeliveryStopKind;
  onCall: (phone: string) => void;
}

/** Where the driver has to go now. The driver reads it in the sun, with a parcel in one hand. */
export function DeliveryStopCard({ order, stop, onCall }: Props) {
  const { title, address, name, phone, code, parcel, callLabel, lat, lng } = deliveryStopInfo(order, stop);
  const question = useRef<AbortController>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog closes when the destination changes
  useEffect(() => () => question.current?.abort(), [lat, lng]);

  const openMaps = () => {
    question.current = new AbortController();
    void openExternalMaps(lat, lng, { vehicleMode: 'motorcycle', dismissOn: question.current.signal });
  };
  return (
    <View style={[deliveryStyles.briefCard, styles.card]}>
      <View style={styles.texts}>
        <Text style={deliveryStyles.muted}>{title}</Text>
        <Text style={[deliveryStyles.subtitle, styles.address]}>{address}</Text>
        <Text style={[deliveryStyles.body, styles.line]}>{[name, phone].filter(Boolean).join(' · ')}</Text>
        <Text style={deliveryStyles.muted}>
          {code} · {parcel}
        </Text>
        {order.note ? <Text style={[deliveryStyles.body, styles.line]}>Ghi chú: {order.note}</Text> : null}
      </View>
      <View style={styles.buttons}>
        <Button
          title={callLabel}
          icon="call"
          variant="outline"
          style={styles.button}
          disabled={!canCall(phone)}
          onPress={() => onCall(phone)}
        />
        <Button
          title="Chỉ đường đến điểm này"
          icon="navigate"
          variant="outline"
          style={styles.button}
          onPress={openMaps}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  texts: { gap: 1 },
  address: { lineHeight: 22 },
  line: { lineHeight: 20 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1, minHeight: 48, paddingVertical: 2, paddingHorizontal: 4 },
});
