import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { Button } from '@/ui/controls/Button';
import type { CodDriverState } from '../model/codRecords';
import { DeliveryField } from '../parts/DeliveryField';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { useCodDriverSettings } from './useCodDriverSettings';

/** The cash that a driver has for advances, and whether they want orders that need one. */
export function DeliveryCodDriverSettings({ state }: { state: CodDriverState }) {
  const { eligible, reservedVnd, availableCashVnd, outstandingVnd, issueOpen } = state;
  const settings = useCodDriverSettings(state);
  const { isSaving, mayEdit, budget, isWanted } = settings;

  return (
    <View style={styles.blocks}>
      <Text role="heading" aria-level={3} style={deliveryStyles.subtitle}>
        Khả năng ứng tiền COD
      </Text>
      {!eligible && <Text style={deliveryStyles.muted}>Chưa được mở quyền nhận COD mới.</Text>}
      <Text style={deliveryStyles.body}>
        {`Đã giữ chỗ ứng: ${formatCurrency(reservedVnd)} · Còn có thể ứng: ${formatCurrency(availableCashVnd)}`}
      </Text>
      <Text style={deliveryStyles.body}>{`Tiền gốc chưa thu hồi: ${formatCurrency(outstandingVnd)}`}</Text>
      {issueOpen && <Text style={deliveryStyles.error}>Chờ đối soát · Tạm ngưng nhận thêm COD</Text>}
      <View style={styles.switchRow}>
        <Text style={[deliveryStyles.body, styles.switchLabel]}>Nhận đơn cần ứng COD</Text>
        <AppSwitch
          aria-label="Nhận đơn COD"
          value={isWanted}
          onValueChange={settings.want}
          disabled={isSaving || !eligible}
        />
      </View>
      <DeliveryField
        money
        label="Tiền mặt hiện có (VND)"
        placeholder="" // an empty field is not 0
        value={budget}
        onChangeText={settings.enterBudget}
        editable={!isSaving && mayEdit}
      />
      <Text style={deliveryStyles.muted}>Số tiền tự khai, tách khỏi ví tài xế.</Text>
      <Button title="Lưu khả năng ứng tiền" loading={isSaving} disabled={!mayEdit} onPress={settings.save} />
      <ErrorText text={settings.error} />
    </View>
  );
}

const styles = StyleSheet.create({
  blocks: { gap: 12 },
  switchRow: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
  switchLabel: { flex: 1 },
});
