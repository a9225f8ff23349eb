/*
 * Leads the driver through one prepared money step, with all state held by `money` and `texts`
 * from the parent. A photo is attached or a stored one chosen, which makes `money.hasProof` the
 * gate for confirming; cancelling needs a reason instead. Both ways end in a dialog, and only its
 * second button calls `money`. If `money.canConfirm` is false, the driver can still add and view
 * photos but can neither confirm nor cancel.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency, formatExactClock } from '@/core/text/format';
import { showAlert } from '@/platform/alert';
import { Button } from '@/ui/controls/Button';
import type { CodEvidence, CodIntent } from '../model/codRecords';
import { COD_ACTION_LABELS } from '../model/codRules';
import { isCodProof, isCodReason } from '../model/codStepInput';
import { ChoiceButton } from '../parts/ChoiceButton';
import { DeliveryField } from '../parts/DeliveryField';
import { deliveryStyles } from '../parts/deliveryStyles';
import { EvidenceButtons } from './EvidenceButtons';
import type { CodAction, DeliveryCodMoney } from './useDeliveryCodMoney';
import type { StepTexts } from './useStepTexts';

interface Props {
  pending: CodIntent;
  /**
   * Photos that may belong to other steps too; only those that `isCodProof` accepts for `pending`
   * are listed.
   */
  evidence: CodEvidence[];
  money: DeliveryCodMoney;
  /**
   * Only the reason is used here. The amount was fixed when the step was prepared and comes from
   * `pending`.
   */
  texts: StepTexts;
  /** No other action is running. */
  isFree: boolean;
  /** The error to show above this button, if its action has failed. */
  failureAbove(button: CodAction): ReactNode;
  onPhoto(evidenceId: string): void;
}

/**
 * A prepared step with money. The driver adds a photo, then confirms that the money has changed hands, or cancels the
 * step.
 */
export function CodPendingStep({ pending, evidence, money, texts, isFree, failureAbove, onPhoto }: Props) {
  const step = COD_ACTION_LABELS[pending.kind] ?? 'Trao/nhận tiền'; // a newer server may know more kinds
  const amount = formatCurrency(pending.amountVnd);

  // The dialog repeats the kind and the amount, since the driver is declaring that exactly this
  // sum has changed hands. Dismissing it leaves the step pending.
  const confirm = () =>
    showAlert('Đã trao/nhận tiền?', `${step} ${amount}`, {
      buttons: [
        { text: 'Kiểm tra lại', style: 'cancel' },
        { text: 'Đã trao/nhận đủ số này', onPress: money.confirm },
      ],
    });
  // Cancelling declares that no money has moved at all, so the dialog asks for that explicitly.
  // The button that opens it stays disabled until `isCodReason` accepts the typed reason.
  const cancel = () =>
    showAlert(
      'Xác nhận chưa có tiền trao?',
      'Chỉ đóng bước chờ khi chắc chắn chưa trao hoặc nhận bất kỳ số tiền nào.',
      {
        buttons: [
          { text: 'Để sau', style: 'cancel' },
          { text: 'Chưa trao tiền', onPress: () => money.cancel(texts.reason) },
        ],
      },
    );

  // Each failure stands directly above the button whose action failed, so a new action here needs
  // its own `failureAbove` call and a place in the parent's list of buttons.
  return (
    <>
      <View>
        <Text style={deliveryStyles.subtitle}>{`${step}: ${amount}`}</Text>
        <Text style={deliveryStyles.error}>Nếu đã trao tiền, không trao lần nữa.</Text>
      </View>
      {!money.canConfirm && <Text style={deliveryStyles.body}>Chờ vận hành đối chiếu</Text>}
      {money.isPhotoUploading && <Text style={deliveryStyles.muted}>Ảnh đang được gửi…</Text>}
      {failureAbove('photo')}
      <EvidenceButtons
        title={captureTitle(money)}
        unsentPhoto={money.unsentPhoto}
        isSending={money.busy === 'photo'}
        disabled={!isFree}
        onPhoto={money.attach}
      />
      {money.canConfirm && (
        <>
          {failureAbove('confirm')}
          <Button
            title={`Đã trao/nhận ${amount}`}
            loading={money.busy === 'confirm'}
            disabled={!isFree || !money.hasProof}
            onPress={confirm}
          />
        </>
      )}
      {evidence
        .filter((photo) => isCodProof(photo, pending))
        .map(({ id, createdAt }) => (
          <View key={id} style={styles.photo}>
            <Button
              variant="neutral"
              title={`Xem ảnh đã lưu ${formatExactClock(createdAt)}`}
              style={styles.half}
              disabled={!isFree}
              onPress={() => onPhoto(id)}
            />
            {money.canConfirm && (
              <ChoiceButton
                title="Dùng ảnh đã kiểm tra"
                isChosen={money.proofId === id}
                style={styles.half}
                disabled={!isFree}
                onPress={() => money.chooseProof(id)}
              />
            )}
          </View>
        ))}
      {money.canConfirm && (
        <>
          <DeliveryField
            label="Lý do nếu chưa trao tiền"
            value={texts.reason}
            onChangeText={(reason) => texts.enter({ reason })}
            maxLength={300}
          />
          {failureAbove('cancel')}
          <Button
            variant="outline"
            title="Chưa trao tiền — hủy bước này"
            loading={money.busy === 'cancel'}
            disabled={!isFree || !isCodReason(texts.reason)}
            onPress={cancel}
          />
        </>
      )}
    </>
  );
}

/**
 * While confirming is not possible, a photo is only a supplement, whatever proof exists. Otherwise
 * the title speaks of taking it again as soon as there is a proof or a photo still unsent.
 */
function captureTitle({ canConfirm, hasProof, unsentPhoto }: DeliveryCodMoney): string {
  if (!canConfirm) return 'Bổ sung chứng từ';
  return hasProof || unsentPhoto ? 'Chụp lại chứng từ' : 'Chụp chứng từ';
}

/**
 * `half` shares the row equally between viewing and choosing a photo. When the choice is not
 * drawn, the view button fills the whole row.
 */
const styles = StyleSheet.create({
  photo: { flexDirection: 'row', gap: 8 },
  half: { flex: 1, paddingHorizontal: 4 },
});
