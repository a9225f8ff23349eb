/*
 * Lists the approved values of a document that differ from the ones now on record, under one
 * heading. Photos go to a read-only grid and other values to `ApprovedValue`. With no such
 * difference it renders nothing.
 */
import { StyleSheet, Text, View } from 'react-native';
import type { ProfileReviewField } from '@/account/review/riderReviewModel';
import { useAuthStore } from '@/core/session/authStore';
import { mediaUrl } from '@/ui/images/mediaSources';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { ACCOUNT_TYPOGRAPHY, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { ApprovedValue } from './RecordedValue';

/** The values that stay in use while newer ones wait for the operator or were refused. */
export function ApprovedDocumentValues({ fields }: { fields: readonly ProfileReviewField[] }) {
  // Null means that nothing was approved yet, and an equal value would only repeat what is on
  // record. Approved "A" with a newer "B" is listed, "A" with "A" is not.
  const inUse = fields.filter(({ approvedValue, value }) => approvedValue !== null && approvedValue !== value);
  if (inUse.length === 0) return null;
  return (
    <View style={styles.values}>
      <Text role="heading" style={styles.heading}>
        Thông tin đang sử dụng
      </Text>
      {inUse.map((field) =>
        field.image ? <PhotoInUse key={field.key} field={field} /> : <ApprovedValue key={field.key} field={field} />,
      )}
    </View>
  );
}

function PhotoInUse({ field: { label, approvedImageUrl } }: { field: ProfileReviewField }) {
  // Stays above the early return, since hooks must run in the same order at each render.
  const token = useAuthStore((state) => state.token);
  // A photo can only be shown by its address; the approved value alone is not enough.
  if (!approvedImageUrl) return null;
  return (
    <RegistrationPhotoGrid
      label={label}
      accessibilityLabel={`${label} đang sử dụng`}
      uris={[mediaUrl(approvedImageUrl)]}
      token={token}
      maxImages={1}
      readOnly
      hideRowDividers
    />
  );
}

const styles = StyleSheet.create({
  values: { gap: SPACING.md, paddingTop: SPACING.lg, borderTopWidth: 1, borderTopColor: APP_UI.border },
  heading: { ...ACCOUNT_TYPOGRAPHY.title, color: APP_UI.ink },
});
