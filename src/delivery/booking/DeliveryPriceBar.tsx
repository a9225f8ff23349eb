/*
 * Shows the delivery fee, as a text handed to AnnouncedText, above a line on who pays it and
 * where; both values come from the caller, and nothing is kept here.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { APP_UI } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import type { DeliveryFeePayer } from '../model/deliveryRecords';
import { deliveryStyles } from '../parts/deliveryStyles';

/** The price, which stays visible while the rider scrolls. */
export function DeliveryPriceBar({ feeVnd, feePayer }: { feeVnd: number; feePayer: DeliveryFeePayer }) {
  return (
    <View style={styles.bar}>
      <View style={styles.column}>
        <AnnouncedText style={deliveryStyles.title}>Cước {formatCurrency(feeVnd)}</AnnouncedText>
        <Text style={deliveryStyles.muted}>
          {feePayer === 'SENDER' ? 'Người gửi trả cước tại điểm lấy' : 'Người nhận trả cước tại điểm giao'}
        </Text>
      </View>
    </View>
  );
}

/**
 * The border sits on the outer view and the content layout on the inner one, so the line isn't
 * bound to the column's width. The paddings must follow the spread to replace values of the same
 * name in FORM_CONTENT_STYLE.
 */
const styles = StyleSheet.create({
  bar: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: APP_UI.inputBorder },
  column: { ...FORM_CONTENT_STYLE, paddingTop: 8, paddingBottom: 8 },
});
