import { StyleSheet, Text, View } from 'react-native';
import type { ContactVerification } from '@/account/contact/useContactVerification';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { APP_TEXT } from '@/ui/theme/appTheme';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { driverProfileFieldRequired } from '../fields/requiredFields';
import { reviewText } from './dossierReviewRows';

interface Props {
  field: DossierField;
  view: DriverOnboardingView;
  /** The state of a changed phone number or e-mail address. Only for the personal data. */
  contact: ContactVerification | null;
  last: boolean;
  /** If absent, the row cannot be edited. */
  onEdit?: () => void;
}

/** A text of the dossier, and the state of its review. */
export function DossierTextRow({ field, view, contact, last, onEdit }: Props) {
  const text = reviewText(field, view, contact);
  const isPersonal = contact !== null;
  return (
    <View>
      <InlineEditableProfileRow
        appearance="plain"
        compact
        personalCard={isPersonal}
        last={last || !isPersonal}
        label={field.label}
        required={driverProfileFieldRequired(field, view.fields)}
        value={text.value}
        pendingValue={text.pendingValue}
        verificationStatus={text.status}
        verificationLabel={text.label}
        verificationPresentation="icon"
        reviewCaption={isPersonal}
        reviewCaptionText={text.caption}
        error={isPersonal ? null : field.reason}
        editable={onEdit !== undefined}
        editPresentation="modal"
        editActionLabel={text.action}
        onEdit={onEdit}
      />
      {text.proposal && <Text style={styles.proposal}>{text.proposal}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  proposal: { ...APP_TEXT.muted, paddingBottom: 8 },
});
