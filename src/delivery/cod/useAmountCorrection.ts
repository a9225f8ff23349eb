import { useState } from 'react';
import { codCorrectionText, codLatestCorrection, isCodStillOpenAfter } from '../model/codRules';
import type { DeliveryOrder } from '../model/deliveryRecords';

/**
 * Tells the driver that an operator has settled a step with another amount than was prepared. Shown if the step was
 * pending on this page, or if money is still due at the same stop, until the driver begins something else (`forget`).
 */
export function useAmountCorrection(order: DeliveryOrder): { text: string; forget(): void } {
  const { cod } = order;
  const [pendingId, setPendingId] = useState<string | null>(null);
  const [dismissedId, setDismissedId] = useState<string | null>(null);
  if (cod?.pending && cod.pending.id !== pendingId) setPendingId(cod.pending.id);
  const found = codLatestCorrection(order);
  const isNews =
    found && found.intentId !== dismissedId && (found.intentId === pendingId || isCodStillOpenAfter(found, order));
  return {
    text: isNews ? codCorrectionText(found.actualAmountVnd, found.plannedAmountVnd) : '',
    forget: () => setDismissedId(found?.intentId ?? null),
  };
}
