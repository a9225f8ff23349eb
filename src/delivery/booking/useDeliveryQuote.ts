import { useState } from 'react';
import { extractFormError, isApiConnectionError } from '@/core/api/apiErrors';
import type { ScreenActionContext } from '@/core/screen/useScreenAction';
import type { DeliveryQuote } from '../model/deliveryRecords';
import type { DeliveryEstimateRequest } from '../model/deliveryRequests';
import { deliveryService } from '../store/deliveryService';

/** What the parcel costs. A price holds for its own request, also when the rider comes back to that after a change. */
export function useDeliveryQuote(request: DeliveryEstimateRequest | null) {
  const [held, setHeld] = useState<{ asked: string; quote: DeliveryQuote } | null>(null);
  const current = request && held?.asked === JSON.stringify(request) ? held.quote : null;

  /** Answers why there is no price; empty: there is one, or nobody waits for it any more. */
  const loadQuote = async (asked: DeliveryEstimateRequest, { signal, isCurrent }: ScreenActionContext) => {
    let quote: DeliveryQuote;
    try {
      quote = await deliveryService.estimate(asked, signal);
    } catch (error) {
      if (isApiConnectionError(error)) throw error; // the screen's action tells the rider
      return (isCurrent() && extractFormError(error, 'Chưa lấy được cước.')) || '';
    }
    if (isCurrent()) setHeld({ asked: JSON.stringify(asked), quote });
    return '';
  };

  return { current, loadQuote, drop: () => setHeld(null) };
}
