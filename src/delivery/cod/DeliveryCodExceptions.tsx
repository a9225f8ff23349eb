import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';
import { formatCurrency, formatDateTime } from '@/core/text/format';
import { Button } from '@/ui/controls/Button';
import { APP_UI } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import {
  COD_EXCEPTION_HANDOVER_LABELS,
  COD_EXCEPTION_LABELS,
  COD_EXCEPTION_PARTY_LABELS,
  COD_EXCEPTION_RESOLUTION_LABELS,
  COD_EXCEPTION_STATE_LABELS,
  COD_EXCEPTION_STEP_LABELS,
  type CodException,
} from '../model/codExceptionRecords';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { DeliveryCodExceptionForm } from './DeliveryCodExceptionForm';
import { DeliveryEvidenceViewer } from './DeliveryEvidenceViewer';
import type { CodExceptionFormState } from './useCodExceptionForm';
import { useDeliveryCodExceptions } from './useDeliveryCodExceptions';

interface Props {
  order: DeliveryOrder;
  form: CodExceptionFormState;
}

/** What rider and driver have reported about the money or the parcel, and the form for another report. */
export function DeliveryCodExceptions({ order, form }: Props) {
  const isFormOpen = useStore(form.entries, ({ isOpen }) => isOpen);
  const sendings = useStore(form.entries, (entries) => entries.sendings);
  const list = useDeliveryCodExceptions(order.id, `${order.version}:${sendings}`);
  const [shownPhoto, setShownPhoto] = useState<string | null>(null);
  const { items, wasRead, reading, failure } = list;

  return (
    <View style={styles.blocks}>
      <Text role="heading" aria-level={3} style={deliveryStyles.subtitle}>
        Vấn đề COD
      </Text>
      <Button variant="outline" title={isFormOpen ? 'Đóng mẫu' : 'Báo vấn đề COD'} onPress={form.toggle} />
      {isFormOpen && <DeliveryCodExceptionForm order={order} form={form} onPhoto={setShownPhoto} />}

      {reading && !wasRead && <ActivityIndicator color={COLORS.primary} />}
      <ErrorText text={failure} />
      {items.map((report) => (
        <Report key={report.id} report={report} onPhoto={setShownPhoto} />
      ))}
      {wasRead && !reading && !failure && items.length === 0 && (
        <Text style={deliveryStyles.empty}>Chưa có báo cáo COD.</Text>
      )}
      <Button
        variant="outline"
        title={reading && wasRead ? 'Đang cập nhật…' : 'Tải lại'}
        disabled={reading !== null}
        onPress={() => void list.refresh()}
      />
      {list.hasMore && (
        <Button
          variant="outline"
          title="Xem báo cáo cũ hơn"
          disabled={reading !== null}
          onPress={() => void list.loadMore()}
        />
      )}
      <DeliveryEvidenceViewer orderId={order.id} evidenceId={shownPhoto} onClose={() => setShownPhoto(null)} />
    </View>
  );
}

function Report({ report, onPhoto }: { report: CodException; onPhoto: (evidenceId: string) => void }) {
  const { category, state, moneyStep, counterparty, handover, resolution } = report;
  const photos = [...new Set([...report.evidenceIds, ...report.reviewEvidenceIds])];
  const step = moneyStep ? captionOf(COD_EXCEPTION_STEP_LABELS, moneyStep) : 'Bước tiền chưa rõ';
  const party = captionOf(COD_EXCEPTION_PARTY_LABELS, counterparty);
  const outcome = resolution ? ` · ${captionOf(COD_EXCEPTION_RESOLUTION_LABELS, resolution)}` : '';

  return (
    <View style={styles.report}>
      <Text style={deliveryStyles.subtitle}>
        {`${captionOf(COD_EXCEPTION_LABELS, category)} · ${captionOf(COD_EXCEPTION_STATE_LABELS, state)}`}
      </Text>
      <Text style={deliveryStyles.muted}>{`${formatDateTime(report.createdAt)} · ${reporterOf(report)}`}</Text>
      <Text style={deliveryStyles.body}>
        {`Theo khai báo: COD ${amountOf(report.principalVnd)} · Cước ${amountOf(report.freightVnd)} · Chênh lệch ${amountOf(report.extraVnd)}`}
      </Text>
      <Text style={deliveryStyles.body}>
        {`${step} · ${party} · ${captionOf(COD_EXCEPTION_HANDOVER_LABELS, handover)}`}
      </Text>
      <Text style={deliveryStyles.body}>{report.reason}</Text>
      {report.reviewNote ? (
        <Text style={deliveryStyles.body}>{`Kết quả xem xét: ${report.reviewNote}${outcome}`}</Text>
      ) : null}
      {photos.length > 0 && (
        <View style={deliveryStyles.row}>
          {photos.map((id, index) => (
            <Button key={id} variant="neutral" title={`Xem chứng từ ${index + 1}`} onPress={() => onPhoto(id)} />
          ))}
        </View>
      )}
    </View>
  );
}

/** Empty if this app does not know the value: a newer server may have more of them. */
const captionOf = (captions: Readonly<Record<string, string>>, value: string) => captions[value] ?? '';

const amountOf = (vnd: number | null) => (vnd === null ? 'Chưa rõ' : formatCurrency(vnd));

function reporterOf({ actorRole }: CodException): string {
  if (actorRole === 'rider') return 'Người đặt báo';
  return actorRole === 'driver' ? 'Tài xế báo' : 'Vận hành báo';
}

const styles = StyleSheet.create({
  blocks: { gap: 12 },
  report: { gap: 4, paddingTop: 12, borderTopWidth: 1, borderTopColor: APP_UI.border },
});
