import { useState } from 'react';
import { View } from 'react-native';
import { useContactVerification } from '@/account/contact/useContactVerification';
import { useAuthStore } from '@/core/session/authStore';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { isDriverContactKey } from '../fields/fieldKeys';
import {
  canOpenDriverProfileField,
  canUpdateDriverPersonalField,
  driverProfilePopupFields,
  isDriverPortraitField,
} from '../rules/fieldEditPolicy';
import { DossierPhotoRow } from './DossierPhotoRow';
import { DossierTextRow } from './DossierTextRow';
import { DriverProfileEditModal } from './DriverProfileEditModal';
import { type DossierDisplay, dossierReviewRows } from './dossierReviewRows';
import { EmergencyContactRow } from './EmergencyContactRow';

interface Props {
  view: DriverOnboardingView;
  display: DossierDisplay;
  readOnly?: boolean;
  /**
   * Opens the editor of a field that does not fit into a dialog: phone number, e-mail address, photos, bank account.
   */
  onEdit: (fieldKey: string) => void;
  /** Called with a newer dossier that a dialog has sent or read. */
  onUpdated: (view: DriverOnboardingView) => void;
}

/** The open dialog. `owner` names its account and dossier. */
interface Opened {
  owner: string;
  key: string;
  together: string[];
}

/** Fields of the dossier as rows: the value in use, the proposed one, the state of the review, and a button to edit. */
export function DriverOnboardingProfile({ view, display, readOnly = false, onEdit, onUpdated }: Props) {
  const isPersonal = display.kind === 'personal';
  const token = useAuthStore((state) => state.token);
  const accountId = useAuthStore((state) => state.profile?.id);
  const changes = useContactVerification('driver', isPersonal);
  const owner = `${accountId}:${view.applicationId}`;
  const [opened, setOpened] = useState<Opened | null>(null);

  const mayEdit = (field: DossierField) => {
    if (readOnly || isEditedElsewhere(field)) return false;
    const isOwnContact = field.key === 'phone' || field.key === 'email';
    return isPersonal && !isOwnContact ? canUpdateDriverPersonalField(field) : canOpenDriverProfileField(field);
  };
  const editOf = (field: DossierField | undefined) => {
    if (!field || !mayEdit(field)) return undefined;
    return () => {
      const together = driverProfilePopupFields(view, field)?.map(({ key }) => key);
      if (together) setOpened({ owner, key: field.key, together });
      else onEdit(field.key);
    };
  };

  const rows = dossierReviewRows(view, display);
  const edited = opened?.owner === owner && !readOnly ? editedFields(view, opened) : null;
  const close = () => setOpened(null);
  return (
    <View>
      {rows.map(({ field, contact }, index) => {
        const last = index === rows.length - 1;
        if (contact) {
          const editable = view.fields.find((one) => isDriverContactKey(one.key) && mayEdit(one));
          return <EmergencyContactRow key={field.key} contact={contact} last={last} onEdit={editOf(editable)} />;
        }
        const row = { field, view, onEdit: editOf(field) };
        if (field.input === 'images') return <DossierPhotoRow key={field.key} {...row} token={token} />;
        return <DossierTextRow key={field.key} {...row} last={last} contact={isPersonal ? changes : null} />;
      })}
      {edited && (
        <DriverProfileEditModal
          key={`${owner}:${opened?.key}`}
          view={view}
          {...edited}
          supplementOnly={isPersonal}
          onClose={close}
          onReloaded={onUpdated}
          onSubmitted={(saved) => {
            onUpdated(saved);
            close();
          }}
        />
      )}
    </View>
  );
}

/** The tax code follows the identity number, and the portrait has a button below the list. */
const isEditedElsewhere = (field: DossierField) => field.key === 'personalTaxCode' || isDriverPortraitField(field);

/** The fields of the open dialog in the current dossier. Null if one of them no longer exists. */
function editedFields(view: DriverOnboardingView, { key, together }: Opened) {
  const field = view.fields.find((one) => one.key === key);
  if (!field) return null;
  const remembered = view.fields.filter((one) => together.includes(one.key));
  const fields = driverProfilePopupFields(view, field) ?? (remembered.length === together.length ? remembered : null);
  return fields && { field, fields };
}
