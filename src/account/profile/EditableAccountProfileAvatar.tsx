import { StyleSheet, Text, View } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { type ImageSource, riderAvatarSource } from '@/ui/images/mediaSources';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { PrivateProfileLoadError } from '../review/PrivateProfileLoadError';
import { isPendingOrRejectedReview, riderReviewIcon } from '../review/profileReviewState';
import type { ProfileAvatarEditor } from './useProfileAvatarEditor';

interface Props {
  profile: Pick<UserProfile, 'avatar'> | null;
  editor: ProfileAvatarEditor;
}

/**
 * The slot of the rider's avatar. It shows the photo to be sent, otherwise the photo that was sent last, otherwise the
 * avatar in use.
 */
export function EditableAccountProfileAvatar({ profile, editor }: Props) {
  const token = useAuthStore((state) => state.token);
  const { draft, editable, reviewField, previewSource, loadError } = editor;
  if (loadError) return <PrivateProfileLoadError {...loadError} />;

  const inUse = profile?.avatar ? riderAvatarSource(token, null, profile.avatar) : null;
  const shown: ImageSource | null = draft ? (draft.uri ? { uri: draft.uri } : null) : (previewSource ?? inUse);
  const isWorking = editor.picking || editor.saving || !reviewField;
  const status = reviewField?.status ?? 'MISSING';

  return (
    <View aria-label="Ảnh đại diện khách hàng" style={styles.card}>
      <RegistrationPhotoGrid
        label="Ảnh đại diện"
        uris={[shown?.uri ?? '']}
        token={token}
        minImages={1}
        maxImages={1}
        hideRowDividers
        readOnly={!editable}
        loading={isWorking}
        onAdd={editor.edit}
        onReplace={editor.edit}
        onRemove={editor.remove}
      />
      {!draft && isPendingOrRejectedReview(status) ? (
        <View style={styles.review}>
          <ProfileReviewStatusIcon state={riderReviewIcon(status)} caption />
          {status === 'REJECTED' ? <Text style={styles.reason}>{reviewField?.reason}</Text> : null}
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.softCard, paddingHorizontal: SPACING.lg, paddingVertical: SPACING.xs },
  review: { gap: SPACING.xs, paddingBottom: SPACING.md },
  reason: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger },
});
