import { StyleSheet, Text, View } from 'react-native';
import { formatExactClock } from '@/core/text/format';
import { Button } from '@/ui/controls/Button';
import { type CodExceptionDraft, MOST_PHOTOS } from '../model/codExceptionDraft';
import {
  COD_EXCEPTION_HANDOVER_LABELS,
  COD_EXCEPTION_LABELS,
  COD_EXCEPTION_PARTY_LABELS,
  COD_EXCEPTION_STEP_LABELS,
} from '../model/codExceptionRecords';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { ChoiceButton } from '../parts/ChoiceButton';
import { DeliveryChoiceField } from '../parts/DeliveryChoiceField';
import { DeliveryField } from '../parts/DeliveryField';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { useUnsentEvidence } from './deliveryEvidence';
import { EvidenceButtons } from './EvidenceButtons';
import { type CodExceptionFormState, useCodExceptionEntries } from './useCodExceptionForm';

interface Props {
  order: DeliveryOrder;
  form: CodExceptionFormState;
  /** Shows a stored photo. */
  onPhoto(evidenceId: string): void;
}

const choicesOf = <Value extends string>(captions: Readonly<Record<Value, string>>) =>
  (Object.keys(captions) as Value[]).map((value) => ({ value, label: captions[value] }));

const CATEGORIES = choicesOf(COD_EXCEPTION_LABELS);
const STEPS = [{ value: null, label: 'Chưa rõ / không liên quan tiền' }, ...choicesOf(COD_EXCEPTION_STEP_LABELS)];
const PARTIES = choicesOf(COD_EXCEPTION_PARTY_LABELS);
const HANDOVERS = choicesOf(COD_EXCEPTION_HANDOVER_LABELS);

const AMOUNTS = [
  { field: 'principal', label: 'Tiền COD (đ)' },
  { field: 'freight', label: 'Cước (đ)' },
  { field: 'extra', label: 'Chênh lệch / ngoài đơn (đ)' },
] as const;

/** The form for a report that the money or the parcel went another way than planned. */
export function DeliveryCodExceptionForm({ order, form, onPhoto }: Props) {
  const { draft, errors, error } = useCodExceptionEntries(form, order);
  const unsentPhoto = useUnsentEvidence({ orderId: order.id });
  const { change } = form;
  const isLocked = form.busy !== null;

  return (
    <View style={styles.blocks}>
      <DeliveryChoiceField
        label="Sự việc"
        value={draft.category}
        options={CATEGORIES}
        disabled={isLocked}
        onChange={(category) => change({ category })}
      />
      <DeliveryChoiceField
        label="Bước trao tiền"
        value={draft.moneyStep}
        options={STEPS}
        disabled={isLocked}
        onChange={(moneyStep) => change({ moneyStep })}
      />
      <DeliveryChoiceField
        label="Bên trao / nhận tiền"
        value={draft.counterparty}
        options={PARTIES}
        disabled={isLocked}
        onChange={(counterparty) => change({ counterparty })}
      />
      <DeliveryChoiceField
        label="Bàn giao hàng"
        value={draft.handover}
        options={HANDOVERS}
        disabled={isLocked}
        onChange={(handover) => change({ handover })}
      />
      {AMOUNTS.map(({ field, label }) => (
        <DeliveryField
          key={field}
          money
          label={label}
          value={draft[field]}
          onChangeText={(text) => change({ [field]: text })}
          placeholder="Chưa rõ thì để trống"
          editable={!isLocked}
          validationError={errors[field]}
        />
      ))}
      <DeliveryField
        label="Sự việc và thời điểm"
        value={draft.reason}
        onChangeText={(reason) => change({ reason })}
        multiline
        maxLength={500}
        editable={!isLocked}
        validationError={errors.reason}
      />

      <PhotoChoice
        order={order}
        chosen={draft.evidenceIds}
        onChoose={(evidenceIds: CodExceptionDraft['evidenceIds']) => change({ evidenceIds })}
        error={errors.evidenceIds}
        isLocked={isLocked}
        onPhoto={onPhoto}
      />
      <EvidenceButtons
        title="Chụp ảnh sự việc"
        unsentPhoto={unsentPhoto}
        isSending={form.busy === 'photo'}
        disabled={isLocked || draft.evidenceIds.length >= MOST_PHOTOS}
        onPhoto={form.addPhoto}
      />
      <Button title="Gửi báo cáo" loading={form.busy === 'send'} disabled={isLocked} onPress={form.send} />
      <ErrorText text={error} />
    </View>
  );
}

interface PhotoChoiceProps {
  order: DeliveryOrder;
  chosen: string[];
  onChoose(evidenceIds: string[]): void;
  error?: string;
  isLocked: boolean;
  onPhoto(evidenceId: string): void;
}

/** The stored photos of the order, to be added to the report. */
function PhotoChoice({ order, chosen, onChoose, error, isLocked, onPhoto }: PhotoChoiceProps) {
  const photos = order.cod?.evidence.filter(({ redactedAt }) => !redactedAt) ?? [];
  return (
    <>
      <Text style={deliveryStyles.muted}>{`Chứng từ · Tối đa ${MOST_PHOTOS} ảnh`}</Text>
      <ErrorText text={error} />
      {photos.map(({ id, createdAt }) => {
        const isChosen = chosen.includes(id);
        // with seconds, because photos of the same minute need different names
        const takenAt = formatExactClock(createdAt);
        return (
          <View key={id} style={deliveryStyles.row}>
            <ChoiceButton
              title={`Ảnh ${takenAt}`}
              isChosen={isChosen}
              disabled={isLocked || (!isChosen && chosen.length >= MOST_PHOTOS)}
              onPress={() => onChoose(isChosen ? chosen.filter((other) => other !== id) : [...chosen, id])}
            />
            <Button
              variant="neutral"
              title="Xem ảnh"
              accessibilityLabel={`Xem ảnh ${takenAt}`}
              onPress={() => onPhoto(id)}
            />
          </View>
        );
      })}
    </>
  );
}

const styles = StyleSheet.create({ blocks: { gap: 12 } });
