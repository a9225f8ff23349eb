import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { ACCOUNT_TYPOGRAPHY, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import { dossierPhotoPolicy } from '../fields/documentPhotoPolicy';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { driverProfileFieldRequired } from '../fields/requiredFields';
import { storedPhotos } from '../rules/dossierForm';
import { fieldMark, removalText } from './dossierReviewRows';
import { expiryText, hasTwoVersions, isDocumentInUse, shownVersion } from './reviewVersions';

interface Props {
  field: DossierField;
  view: DriverOnboardingView;
  /** The session token. */
  token: string | null;
  /** If absent, the row cannot be edited. */
  onEdit?: () => void;
}

/** A document of the dossier: the state of its review, the photos in use, and the proposed ones. */
export function DossierPhotoRow({ field, view, token, onEdit }: Props) {
  const label = driverOnboardingFieldLabel(field);
  const mark = fieldMark(field);
  const removal = removalText(field, 'tài liệu');
  const showsBoth = hasTwoVersions(field);
  const shown = photosOf(shownVersion(field, false));
  const proposed = showsBoth ? photosOf(field) : [];

  const heading = (
    <InlineEditableProfileRow
      appearance="plain"
      compact
      stacked
      last
      label={label}
      required={driverProfileFieldRequired(field, view.fields)}
      showValue={removal !== null}
      value={removal}
      verificationStatus={mark.status}
      verificationLabel={mark.label}
      verificationPresentation="icon"
      editable={onEdit !== undefined}
      editPresentation="modal"
      editActionLabel={field.submitted ? 'Sửa' : 'Bổ sung'}
      onEdit={onEdit}
    />
  );
  // not in the row, so that it has the full width
  const reason = field.reason ? <Text style={styles.reason}>{field.reason}</Text> : null;
  const expiry = expiryText(field);
  const proposalTitle = isDocumentInUse(field) ? `Ảnh đề nghị · ${mark.label}` : 'Ảnh đề nghị';
  return (
    <View>
      {shown.length > 0 ? (
        <PhotoList field={field} label={label} photos={shown} token={token}>
          {heading}
          {reason}
          {(showsBoth || field.ownershipRetainedProof) && <Text style={styles.note}>Ảnh đang sử dụng</Text>}
          {expiry && <Text style={styles.note}>{expiry}</Text>}
        </PhotoList>
      ) : (
        <>
          {heading}
          {reason}
        </>
      )}
      {proposed.length > 0 && (
        <PhotoList label={`${label} · ${proposalTitle}`} photos={proposed} token={token}>
          <Text style={styles.note}>{proposalTitle}</Text>
        </PhotoList>
      )}
    </View>
  );
}

interface PhotoListProps {
  label: string;
  photos: string[];
  token: string | null;
  /** The field of the photos, if each photo has a label. */
  field?: DossierField;
  /** The heading. */
  children: ReactNode;
}

function PhotoList({ label, photos, token, field, children }: PhotoListProps) {
  const policy = field && dossierPhotoPolicy(field);
  const isOldSet = policy && photos.length > policy.maxImages;
  return (
    <RegistrationPhotoGrid
      label={label}
      uris={photos}
      token={token}
      itemLabels={isOldSet ? undefined : policy?.slotLabels?.slice(0, photos.length)}
      maxImages={photos.length}
      readOnly
      hideRowDividers
    >
      {children}
    </RegistrationPhotoGrid>
  );
}

/** If a photo of a vehicle is missing, its place stays empty. */
function photosOf(field: DossierField): string[] {
  const photos = storedPhotos(field).map(({ display }) => display);
  return photos.some(Boolean) ? photos : [];
}

const styles = StyleSheet.create({
  note: APP_TEXT.muted,
  reason: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger },
});
