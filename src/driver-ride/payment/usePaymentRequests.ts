import { useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { Ride } from '@/rides/record/ride';
import { type OpenedRide, type OpenedRideState, useOpenedRideState } from '../screen/openedRide';
import type { PaymentFailure } from './completionRules';

/** Sends one request at a time, and keeps the last failure. */
export function usePaymentRequests(opened: OpenedRide) {
  const isWorking = useOpenedRideState(opened, ({ work }) => work !== null);
  const publishedAt = useOpenedRideState(opened, publicationOf);
  const [kept, setKept] = useState<{ failure: PaymentFailure; publishedAt: typeof publishedAt } | null>(null);
  const clearFailure = () => setKept(null);

  /** Returns the ride as it is afterwards, or null if there is nothing to take over. */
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
      // If the request has made the total final, its event often comes before the failure. `publishedBefore` is null
      // then, so the failure counts as outdated.
      if (isSameSession()) setKept({ failure, publishedAt: publishedBefore && publicationOf(opened.get()) });
      return null;
    } finally {
      opened.set({ work: null });
    }
  }

  return {
    isWorking,
    /** If the total has become final since the request, its failure no longer matters. */
    failure: kept?.publishedAt === publishedAt ? (kept?.failure ?? null) : null,
    clearFailure,
    request,
  };
}

const publicationOf = ({ ride }: OpenedRideState) => ride?.paymentSummaryReadyAt ?? null;
