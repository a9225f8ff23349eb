import { useEffect, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import type { DossierSampleDocument, DriverVehicleCategory } from '../fields/dossierRecords';
import { driverOnboardingService } from './driverOnboardingService';

interface Answer {
  /** The account and the category that asked. */
  owner: string;
  documents: DossierSampleDocument[];
  failed: boolean;
  error: string | null;
}

/** The sample pictures that the server has for one kind of driver; asked for while `enabled`. */
export function useDriverDocumentSamples(category: DriverVehicleCategory, enabled: boolean) {
  const account = useAuthStore(signedInAccount);
  const owner = `${account}:${category}`;
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<Answer | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks again.
  useEffect(() => {
    if (!enabled || account === null) return;
    const stop = new AbortController();
    const take = (documents: DossierSampleDocument[], failed: boolean, error: string | null) => {
      if (!stop.signal.aborted) setAnswer({ owner, documents, failed, error });
    };
    setAnswer(null);
    driverOnboardingService.getDocumentSamples(category, stop.signal).then(
      (documents) => take(documents, false, null),
      (failure) => take([], true, extractFormError(failure, 'Chưa tải được ảnh mẫu. Vui lòng thử lại.')),
    );
    return () => stop.abort();
  }, [owner, category, enabled, account, attempt]);

  const current = enabled && answer?.owner === owner ? answer : null;
  return {
    data: current?.documents ?? [],
    status: current ? (current.failed ? 'error' : 'ready') : 'loading',
    error: current?.error ?? null,
    retry: () => setAttempt((count) => count + 1),
  } as const;
}
