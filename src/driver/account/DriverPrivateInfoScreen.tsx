/*
 * Shows the driver's personal data and sends each edit to the right place. One call of
 * `useDriverPrivateInfo` feeds both the page and the refresh after an edit, so they work on the
 * same data. Phone and email open an editor over the page, while other fields push a route of
 * their own. The page prefers the review record and falls back to a simpler section without it.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { ContactFieldEditor } from '@/account/contact/ContactFieldEditor';
import { PrivateProfileLoadError } from '@/account/review/PrivateProfileLoadError';
import { AccountManagementActions } from '@/account/settings/AccountManagementActions';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { DriverOnboardingProfile } from '@/dossier/review/DriverOnboardingProfile';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { driverVehicleName } from '@/rides/service/driverProfile';
import type { DriverProfileChangeRequest } from '@/rides/service/driverService';
import { ACCOUNT_PROFILE_CARD_STYLE, ACCOUNT_PROFILE_HEADING_STYLE } from '@/ui/account/AccountProfileSection';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import { DriverProfileSummary } from './DriverProfileSummary';
import { PrivateInfoSection } from './PrivateInfoSection';
import { useDriverPrivateInfo } from './useDriverPrivateInfo';

type Contact = 'phone' | 'email';

/** The driver's personal data, and the ways out of the account. */
export function DriverPrivateInfoScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<DriverRoutes>>();
  const accountId = useAuthStore((state) => state.profile?.id);
  const info = useDriverPrivateInfo();
  // Keeps the account for which the editor was opened. If another account's profile takes its
  // place, the ids differ and the editor disappears instead of editing the wrong person's contact.
  const [edited, setEdited] = useState<{ owner: string | undefined; kind: Contact } | null>(null);

  const edit = (fieldKey: string) => {
    if (isContact(fieldKey)) setEdited({ owner: accountId, kind: fieldKey });
    else navigation.push('DriverProfileEdit', { fieldKey });
  };
  // `onBack` does not say whether anything was changed, so the data is read again after every
  // closing.
  const closeEditor = () => {
    setEdited(null);
    info.refresh();
  };
  // Without a profile and an open editor both ids are undefined and count as equal, hence the
  // second test of `edited`.
  return (
    <>
      <PrivateInfo info={info} onEdit={edit} />
      {/* Not inside `PrivateInfo`: a changed number renews the session, and that page is empty for a moment. */}
      {edited?.owner === accountId && edited && (
        <ContactFieldEditor role="driver" kind={edited.kind} presentation="modal" onBack={closeEditor} />
      )}
    </>
  );
}

/**
 * A type guard, so that `edit` can store the key as a `Contact` without a cast.
 */
const isContact = (fieldKey: string): fieldKey is Contact => fieldKey === 'phone' || fieldKey === 'email';

interface PrivateInfoProps {
  info: ReturnType<typeof useDriverPrivateInfo>;
  onEdit: (fieldKey: string) => void;
}

function PrivateInfo({ info, onEdit }: PrivateInfoProps) {
  const { record, review, failure } = info;
  const { driver, pending, loading } = record;

  // Only a load with no review to show takes the whole page. On a later refresh the review stays
  // in view.
  if (loading && !review) return <ActivityIndicator color={COLORS.primary} style={styles.loading} />;
  // If loading ends without a driver, the summary and the vehicle row are left out, but the error
  // with its retry, the profile card and the account actions remain. Without a review only the
  // phone gets an edit handler here. The vehicle row has none.
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled" // in its dialogs, too
      style={APP_SURFACE.page}
      contentContainerStyle={styles.content}
      refreshControl={<PullToRefresh refreshing={info.pullRefreshing} onRefresh={info.pullRefresh} />}
    >
      {(driver || loading) && <DriverProfileSummary driver={driver} />}
      {failure !== '' && <PrivateProfileLoadError message={failure} loading={info.busy} onRetry={info.refresh} />}
      {pending && <PendingNotice pending={pending} />}
      <View style={ACCOUNT_PROFILE_CARD_STYLE}>
        <Text role="heading" aria-level={2} style={ACCOUNT_PROFILE_HEADING_STYLE}>
          THÔNG TIN HỒ SƠ
        </Text>
        {info.readsReview && !review && <ActivityIndicator color={COLORS.primary} />}
        {review ? (
          <DriverOnboardingProfile view={review} display={PERSONAL} onEdit={onEdit} onUpdated={info.replaceReview} />
        ) : (
          <PrivateInfoSection record={record} editable={info.editable} onEditPhone={() => onEdit('phone')} />
        )}
        {driver && (
          <View style={styles.vehicle}>
            <InlineEditableProfileRow
              label="Thông tin xe"
              value={driverVehicleName(driver)}
              emptyValueLabel="—"
              appearance="plain"
              compact
              personalCard
              last
            />
          </View>
        )}
      </View>
      <AccountManagementActions role="driver" profileDesign />
    </ScrollView>
  );
}

/**
 * Created once outside the component, so each render passes the same object.
 */
const PERSONAL = { kind: 'personal' } as const;

/**
 * Any kind other than `PRIVATE_PROFILE` gets the text about a change of vehicle, so a new kind of
 * request needs its own case here.
 */
function PendingNotice({ pending }: { pending: DriverProfileChangeRequest }) {
  return (
    <View style={styles.notice}>
      <ProfileReviewStatusIcon state="pending" />
      <Text style={styles.noticeText}>
        {pending.kind === 'PRIVATE_PROFILE'
          ? 'Thay đổi thông tin đang chờ Admin duyệt.'
          : 'Hồ sơ đổi xe đang được văn phòng xử lý.'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  loading: { flex: 1 },
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.lg },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    padding: SPACING.md,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.warningBg,
  },
  noticeText: { ...APP_TEXT.body, flex: 1, color: COLORS.warningText },
  vehicle: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
});
