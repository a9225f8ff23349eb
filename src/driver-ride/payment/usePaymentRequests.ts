import { useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { Ride } from '@/rides/record/ride';
import { type OpenedRide, type OpenedRideState, useOpenedRideState } from '../screen/openedRide';
import type { PaymentFailure } from './completionRules';

/** One request at a time, and what came of the last one that failed. */
export function usePaymentRequests(opened: OpenedRide) {
  const isWorking = useOpenedRideState(opened, ({ work }) => work !== null);
  const publishedAt = useOpenedRideState(opened, publicationOf);
  const [kept, setKept] = useState<{ failure: PaymentFailure; publishedAt: typeof publishedAt } | null>(null);
  const clearFailure = () => setKept(null);

  /** Answers the ride after it; null when there is nothing to take over. */
  async function request(
    send: () => Promise<Ride>,
    explain: (error: unknown) => PaymentFailure | Promise<PaymentFailure>,
  ) {
    if (opened.get().work) return null;
    const isSameSession = captureApiAuthSession();
    opened.set({ work: 'paying' });
    clearFailure();
    const publishedBefore = publicationOf(opened.get());
    try {
      const answer = await send();
      return isSameSession() ? answer : null;
    } catch (error) {
      const failure = await explain(error);
      // The event of a total that this request has made final is often faster than its failure.
      if (isSameSession()) setKept({ failure, publishedAt: publishedBefore && publicationOf(opened.get()) });
      return null;
    } finally {
      opened.set({ work: null });
    }
  }

  // A total that became final meanwhile settles what was unclear.
  return {
    isWorking,
    failure: kept?.publishedAt === publishedAt ? (kept?.failure ?? null) : null,
    clearFailure,
    request,
  };
}

const publicationOf = ({ ride }: OpenedRideState) => ride?.paymentSummaryReadyAt ?? null;
