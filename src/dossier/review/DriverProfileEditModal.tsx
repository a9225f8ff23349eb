import { DriverContactEditForm } from '../edit/DriverContactEditForm';
import { DriverOnboardingEditForm } from '../edit/DriverOnboardingEditForm';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { isDriverContactKey } from '../fields/fieldKeys';

interface Props {
  view: DriverOnboardingView;
  /** The field that was pressed. */
  field: DossierField;
  /** The fields that are edited together. */
  fields: readonly DossierField[];
  /** For the personal data: fields that wait for review cannot be changed. */
  supplementOnly?: boolean;
  onClose: () => void;
  /** Called with the dossier after a successful send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** Called with a newer dossier that the form has read. */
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
