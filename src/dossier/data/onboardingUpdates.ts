import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { DRIVER_ONBOARDING_UPDATED_EVENT } from '../fields/fieldKeys';

/** The server tells the driver that a dossier has changed. */
export interface DriverOnboardingUpdate {
  applicationId: string;
  revision: number;
}

/** Hears of changes of the dossier. */
export function subscribeDriverOnboardingUpdates(onUpdate: (update: DriverOnboardingUpdate) => void): () => void {
  const take = (payload: unknown) => {
    const { applicationId, revision } = fieldsOf(payload);
    const id = textIn(applicationId);
    if (id && Number.isSafeInteger(revision) && (revision as number) >= 1) {
      onUpdate({ applicationId: id, revision: revision as number });
    }
  };
  return followSocket({ [DRIVER_ONBOARDING_UPDATED_EVENT]: take });
}
