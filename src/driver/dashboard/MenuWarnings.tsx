import { useEffect } from 'react';
import { useContactVerification } from '@/account/contact/useContactVerification';
import { useDriverOnboarding } from '@/dossier/data/useDriverOnboarding';
import { hasDriverRegistrationWarning, hasRequiredDriverReviewWarning } from '@/dossier/rules/registrationWarning';
import { driverProfileReviewFields } from '@/dossier/rules/reviewSelection';

/** Which menu entries lead to something that is missing, waits for an operator or was refused. */
export interface DriverMenuWarnings {
  personal: boolean;
  registration: boolean;
}

/** Draws nothing. Loaded when the menu first opens, because the home itself does not need the dossier. */
export function MenuWarnings({ onChange }: { onChange: (warnings: DriverMenuWarnings) => void }) {
  const { view } = useDriverOnboarding();
  const { phoneReviewWarning } = useContactVerification('driver', true, true);
  const hasPersonalWarning =
    view !== null && hasRequiredDriverReviewWarning(driverProfileReviewFields(view, { kind: 'personal' }), view);
  const personal = phoneReviewWarning || hasPersonalWarning;
  const registration = hasDriverRegistrationWarning(view);

  useEffect(() => onChange({ personal, registration }), [onChange, personal, registration]);
  return null;
}
