import { useState } from 'react';
import { codCorrectionText, codLatestCorrection, isCodStillOpenAfter } from '../model/codRules';
import type { DeliveryOrder } from '../model/deliveryRecords';

/**
 * A step has ended with another amount than was prepared: whoever waited for it here, or is asked for more money now, must
 * hear of that, until they begin something else.
 */
export function useCorrection(order: DeliveryOrder): { text: string; forget(): void } {
  const { cod } = order;
  const [awaitedId, setAwaitedId] = useState<string | null>(null);
  const [toldId, setToldId] = useState<string | null>(null);
  if (cod?.pending && cod.pending.id !== awaitedId) setAwaitedId(cod.pending.id);
  const found = codLatestCorrection(order);
  const isNews =
    found && found.intentId !== toldId && (found.intentId === awaitedId || isCodStillOpenAfter(found, order));
  return {
    text: isNews ? codCorrectionText(found.actualAmountVnd, found.plannedAmountVnd) : '',
    forget: () => setToldId(found?.intentId ?? null),
  };
}
