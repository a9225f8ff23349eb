import { useState } from 'react';
import { extractFormError, isApiConnectionError } from '@/core/api/apiErrors';
import type { ScreenActionContext } from '@/core/screen/useScreenAction';
import type { DeliveryQuote } from '../model/deliveryRecords';
import type { DeliveryEstimateRequest } from '../model/deliveryRequests';
import { deliveryService } from '../store/deliveryService';

/**
 * The price of a parcel. It is valid only for the request that it was asked for. If the rider changes the form and then
 * changes it back, the price is valid again.
 */
export function useDeliveryQuote(request: DeliveryEstimateRequest | null) {
  const [held, setHeld] = useState<{ asked: string; quote: DeliveryQuote } | null>(null);
  const current = request && held?.asked === JSON.stringify(request) ? held.quote : null;

  /** Returns why there is no price. Empty if there is one, or if the rider has left. */
  const loadQuote = async (asked: DeliveryEstimateRequest, { signal, isCurrent }: ScreenActionContext) => {
    let quote: DeliveryQuote;
    try {
      quote = await deliveryService.estimate(asked, signal);
    } catch (error) {
      if (isApiConnectionError(error)) throw error; // the screen action shows this error
      return (isCurrent() && extractFormError(error, 'Chưa lấy được cước.')) || '';
    }
    if (isCurrent()) setHeld({ asked: JSON.stringify(asked), quote });
    return '';
  };

  return { current, loadQuote, drop: () => setHeld(null) };
}
