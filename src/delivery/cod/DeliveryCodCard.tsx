import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import type { CodState, CodStepKind } from '../model/codRecords';
import { COD_STATE_LABELS, type CodRecipientSummary, codActions, codRecipientSummary } from '../model/codRules';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryStyles } from '../parts/deliveryStyles';
import { CodFailure } from './CodFailure';
import { CodHistory } from './CodHistory';
import { CodPendingStep } from './CodPendingStep';
import { CodStepButtons } from './CodStepButtons';
import { DeliveryEvidenceViewer } from './DeliveryEvidenceViewer';
import { type CodAction, type CodOrderAccess, useDeliveryCodMoney } from './useDeliveryCodMoney';
import { useStepTexts } from './useStepTexts';

interface Props extends CodOrderAccess {
  /** The user is the driver. Riders see the amounts and the history, but take no steps. */
  driver: boolean;
  /** The driver is at the stop of this order, or the order is closed and only its money may be open. */
  canOperate: boolean;
  /** A step of the order itself is running. */
  disabled: boolean;
}

/** The cash on delivery of an order, and the driver's steps with it. Draws nothing for an order without it. */
export function DeliveryCodCard({ order, driver, canOperate, disabled, ...access }: Props) {
  return order.cod ? (
    <CodCard order={order} cod={order.cod} driver={driver} canOperate={canOperate} disabled={disabled} {...access} />
  ) : null;
}

function CodCard({ order, cod, driver, canOperate, disabled, ...access }: Props & { cod: CodState }) {
  const money = useDeliveryCodMoney({ order, ...access });
  const texts = useStepTexts(cod.pending?.id);
  const [shownPhoto, setShownPhoto] = useState<string | null>(null);
  const isFree = !disabled && !money.busy;
  const kinds = driver && canOperate ? codActions(order) : [];

  // A failure is shown above the button that was pressed: elsewhere it may be out of sight on a small phone. If that
  // button has disappeared, the failure is shown above all buttons.
  const ofPending: CodAction[] = money.canConfirm ? ['photo', 'confirm', 'cancel'] : ['photo'];
  const buttons = cod.pending ? ofPending : kinds;
  const failed = buttons.find((button) => button === money.failed) ?? null;
  const failureAbove = (button: CodAction | null) => button === failed && <CodFailure money={money} isFree={isFree} />;

  return (
    <View style={[deliveryStyles.briefCard, styles.card]}>
      <View style={styles.texts}>
        <Text role="heading" aria-level={2} style={deliveryStyles.subtitle}>
          {`${driver ? 'Tiền hàng COD' : 'Tiền hàng thu hộ'} · ${formatCurrency(cod.amountVnd)}`}
        </Text>
        <CodSummary order={order} cod={cod} driver={driver} canOperate={canOperate} isUnclear={money.isUnclear} />
      </View>

      {failureAbove(null)}
      {driver && cod.pending && (
        <CodPendingStep
          pending={cod.pending}
          evidence={cod.evidence}
          money={money}
          texts={texts}
          isFree={isFree}
          failureAbove={failureAbove}
          onPhoto={setShownPhoto}
        />
      )}
      {kinds.length > 0 && (
        <CodStepButtons
          kinds={kinds}
          cod={cod}
          money={money}
          texts={texts}
          isFree={isFree && !money.isUnclear}
          failureAbove={failureAbove}
        />
      )}

      <View>
        {driver && <CodDetails order={order} cod={cod} />}
        <CodHistory cod={cod} onPhoto={setShownPhoto} />
      </View>
      <DeliveryEvidenceViewer orderId={order.id} evidenceId={shownPhoto} onClose={() => setShownPhoto(null)} />
    </View>
  );
}

interface SummaryProps {
  order: DeliveryOrder;
  cod: CodState;
  driver: boolean;
  canOperate: boolean;
  /** A step may have been carried out although the order does not show it. */
  isUnclear: boolean;
}

/**
 * What was paid, and who still has to pay whom. The money of a pending step may have changed hands, so the driver is
 * not asked for it again.
 */
function CodSummary({ order, cod, driver, canOperate, isUnclear }: SummaryProps) {
  const { status } = order;
  const { amountVnd, advancedVnd, outstandingVnd, instructions, pending } = cod;
  const { paySenderVnd } = instructions.pickup;
  const recipient = codRecipientSummary(order);
  const underWay = (kind: CodStepKind) => (driver && pending?.kind === kind ? pending.amountVnd : 0);
  const toAdvanceVnd = paySenderVnd - underWay('ADVANCE');
  const toRecoverVnd = outstandingVnd - underWay('RECOVER');
  const atPickup = isBeforePickup(order);
  const showsRecipient = !driver || (canOperate && !atPickup && !isUnclear);
  const isUnsettled = cod.issueOpen || outstandingVnd > 0 || pending !== null;
  const isReturned = ['RETURNING', 'RETURNED', 'CANCELLED'].includes(status);
  const StateText = driver ? AnnouncedText : Text; // riders hear the status of the order instead
  const wasNeverPaid = status === 'CANCELLED' && advancedVnd === 0 && !pending;

  return (
    <>
      <StateText style={deliveryStyles.body}>
        {wasNeverPaid ? 'Chưa ứng tiền; đơn đã hủy.' : (COD_STATE_LABELS[cod.state] ?? 'Tiền hàng chờ đối soát')}
      </StateText>
      {cod.state === 'RECOVERED' && advancedVnd < amountVnd && (
        <Text style={deliveryStyles.body}>
          {`Dự kiến ứng ${formatCurrency(amountVnd)} · Thực ứng đã thu hồi ${formatCurrency(advancedVnd)}`}
        </Text>
      )}
      {!driver && advancedVnd > 0 && (
        <Text style={deliveryStyles.body}>{`Tài xế đã ứng ${formatCurrency(advancedVnd)}`}</Text>
      )}
      {status === 'EXCEPTION_CLOSED' && isUnsettled && <Text style={deliveryStyles.body}>COD chờ đối soát riêng.</Text>}
      {driver && canOperate && atPickup && toAdvanceVnd > 0 && !isUnclear && (
        <Text style={deliveryStyles.subtitle}>{`Cần ứng người gửi ${formatCurrency(toAdvanceVnd)}`}</Text>
      )}
      {recipient && showsRecipient && (
        <RecipientPayment recipient={recipient} pendingVnd={underWay('COLLECT')} isAnnounced={driver && !pending} />
      )}
      {isReturned && toRecoverVnd > 0 && !isUnclear && (
        <Text style={deliveryStyles.body}>{`Người gửi cần trả lại tiền ứng: ${formatCurrency(toRecoverVnd)}`}</Text>
      )}
    </>
  );
}

interface RecipientPaymentProps {
  recipient: CodRecipientSummary;
  /** The amount of a pending step, which may have been paid already. */
  pendingVnd: number;
  /** Whether a screen reader announces the amount. */
  isAnnounced: boolean;
}

function RecipientPayment({ recipient, pendingVnd, isAnnounced }: RecipientPaymentProps) {
  const { kind, codVnd, feeVnd, totalVnd } = recipient;
  if (pendingVnd === totalVnd) return null;
  const AmountText = isAnnounced ? AnnouncedText : Text;
  const title = kind === 'AGREED' ? 'Người nhận trả theo đơn' : 'Còn thu người nhận';
  const amount = `${title}: ${formatCurrency(totalVnd - pendingVnd)}`;
  return (
    <View>
      <AmountText style={deliveryStyles.body}>{amount}</AmountText>
      {feeVnd > 0 && (
        <Text style={deliveryStyles.muted}>
          {`COD ${formatCurrency(codVnd - pendingVnd)} + cước ${formatCurrency(feeVnd)}`}
        </Text>
      )}
    </View>
  );
}

function CodDetails({ order, cod }: { order: DeliveryOrder; cod: CodState }) {
  const recipient = isBeforePickup(order) ? codRecipientSummary(order) : null;
  return (
    <AccountDetailsAccordion title="Chi tiết tiền hàng" icon="cash-outline" embedded>
      <Text style={deliveryStyles.body}>
        {`Đã ứng ${formatCurrency(cod.advancedVnd)} · Tiền ứng chưa thu hồi ${formatCurrency(cod.outstandingVnd)}`}
      </Text>
      {recipient && (
        <Text style={deliveryStyles.muted}>{`Người nhận sẽ trả theo đơn: ${formatCurrency(recipient.totalVnd)}`}</Text>
      )}
    </AccountDetailsAccordion>
  );
}

const isBeforePickup = ({ status }: DeliveryOrder) => ['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP'].includes(status);

const styles = StyleSheet.create({ card: { gap: 8, paddingBottom: 4 }, texts: { gap: 2 } });
