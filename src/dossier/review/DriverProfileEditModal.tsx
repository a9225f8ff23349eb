import { DriverContactEditForm } from '../edit/DriverContactEditForm';
import { DriverOnboardingEditForm } from '../edit/DriverOnboardingEditForm';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { isDriverContactKey } from '../fields/fieldKeys';

interface Props {
  view: DriverOnboardingView;
  /** What was pressed. */
  field: DossierField;
  /** What is edited together. */
  fields: readonly DossierField[];
  /** For the personal data: what waits for review does not change. */
  supplementOnly?: boolean;
  onClose: () => void;
  /** The dossier after an accepted send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** A dossier that the form has read by itself. */
  onReloaded: (view: DriverOnboardingView) => void;
}

/** Edits a field of the dossier in a dialog over the list that shows it. */
export function DriverProfileEditModal({ field, fields, supplementOnly, onClose, ...form }: Props) {
  return isDriverContactKey(field.key) ? (
    <DriverContactEditForm {...form} presentation="modal" supplementOnly={supplementOnly} onBack={onClose} />
  ) : (
    <DriverOnboardingEditForm {...form} presentation="modal" field={field} fields={fields} onBack={onClose} />
  );
}
