import { useServerRecord } from '@/core/screen/useServerRecord';
import type { DriverVehicleCategory } from '../fields/dossierRecords';
import { driverOnboardingService } from './driverOnboardingService';

/** The sample pictures that the server has for one kind of driver; read while `enabled`. */
export function useDriverDocumentSamples(category: DriverVehicleCategory, enabled: boolean) {
  const { value, loading, refresh } = useServerRecord({
    subject: enabled ? `document-samples:${category}` : null,
    read: ({ signal }) => driverOnboardingService.getDocumentSamples(category, signal),
  });
  return {
    data: value ?? [],
    status: value || !enabled ? 'ready' : loading ? 'loading' : 'error',
    retry: refresh,
  } as const;
}
