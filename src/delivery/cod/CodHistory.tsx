/*
 * Lists what has happened to an order's money inside an accordion: ledger entries first, then
 * planned against actual amounts, then photos. It holds no state and keeps the order of the arrays
 * that it is given. A photo can be opened through `onPhoto` only while it has no `redactedAt`;
 * after that a line of text takes the place of its button.
 */
import { Text } from 'react-native';
import { formatCurrency, formatDate, formatDateTime, formatExactClock } from '@/core/text/format';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import type { CodEntry, CodState } from '../model/codRecords';
import { COD_ACTION_LABELS } from '../model/codRules';
import { deliveryStyles } from '../parts/deliveryStyles';

interface Props {
  cod: CodState;
  onPhoto(evidenceId: string): void;
}

/** The records of an order's money: the ledger, corrections by an operator, and the photos. */
export function CodHistory({ cod: { entries, actualResolutions, evidence }, onPhoto }: Props) {
  // The accordion is left out only when all three lists are empty; a single photo is enough to
  // show it.
  if (entries.length + actualResolutions.length + evidence.length === 0) return null;
  return (
    <AccountDetailsAccordion title="Lịch sử tiền và chứng từ" icon="receipt-outline" embedded>
      {entries.map((entry) => (
        <Text key={entry.id} style={deliveryStyles.muted}>
          {entryText(entry)}
        </Text>
      ))}
      {actualResolutions.map(({ intentId, plannedAmountVnd, actualAmountVnd, createdAt }) => (
        <Text key={intentId} style={deliveryStyles.muted}>
          {`Xác minh: dự kiến ${formatCurrency(plannedAmountVnd)} · Thực tế ${formatCurrency(actualAmountVnd)} · ${formatDateTime(createdAt)}`}
        </Text>
      ))}
      {evidence.map(({ id, createdAt, redactedAt }) =>
        redactedAt ? (
          <Text key={id} style={deliveryStyles.muted}>
            Ảnh đã hết thời hạn lưu.
          </Text>
        ) : (
          <Button
            key={id}
            variant="neutral"
            title={`Chứng từ ${formatExactClock(createdAt)} ${formatDate(createdAt)}`}
            onPress={() => onPhoto(id)}
          />
        ),
      )}
    </AccountDetailsAccordion>
  );
}

/**
 * A kind without a label is shown by its raw code, so the entry does not vanish from the history.
 * An entry that reverses another has the same three parts and gets a fourth that marks it as a
 * counter-entry.
 */
function entryText({ kind, amountVnd, createdAt, reversesId }: CodEntry): string {
  const parts = [COD_ACTION_LABELS[kind] ?? kind, formatCurrency(amountVnd), formatDateTime(createdAt)];
  if (reversesId) parts.push('Điều chỉnh đối ứng');
  return parts.join(' · ');
}
