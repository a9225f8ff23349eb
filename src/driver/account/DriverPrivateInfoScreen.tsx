import { useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { ContactFieldEditor } from '@/account/contact/ContactFieldEditor';
import { useContactVerification } from '@/account/contact/useContactVerification';
import { PrivateProfileLoadError } from '@/account/review/PrivateProfileLoadError';
import { AccountManagementActions } from '@/account/settings/AccountManagementActions';
import { useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { driverVehicleName } from '@/rides/service/driverProfile';
import type { DriverProfileChangeRequest } from '@/rides/service/driverService';
import {
  ACCOUNT_PROFILE_CARD_STYLE,
  ACCOUNT_PROFILE_HEADING_STYLE,
  AccountProfileSection,
} from '@/ui/account/AccountProfileSection';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import { DriverProfileSummary } from './DriverProfileSummary';
import { PrivateInfoSection } from './PrivateInfoSection';
import { useDriverPrivateInfo } from './useDriverPrivateInfo';

/** Who the driver is, to riders and to the company, and the ways out of the account. */
export function DriverPrivateInfoScreen() {
  const accountId = useAuthStore((state) => state.profile?.id);
  const info = useDriverPrivateInfo();
  const [editsPhoneOf, setEditsPhoneOf] = useState<string | null>(null);
  const closeEditor = () => {
    setEditsPhoneOf(null);
    info.refresh();
  };
  return (
    <>
      <PrivateInfo info={info} onEditPhone={() => setEditsPhoneOf(accountId ?? null)} />
      {/* Not inside: a changed number renews the session, and the page is empty for a moment. */}
      {editsPhoneOf && editsPhoneOf === accountId && (
        <ContactFieldEditor role="driver" kind="phone" presentation="modal" onBack={closeEditor} />
      )}
    </>
  );
}

interface PrivateInfoProps {
  info: ReturnType<typeof useDriverPrivateInfo>;
  onEditPhone: () => void;
}

function PrivateInfo({ info, onEditPhone }: PrivateInfoProps) {
  const token = useAuthStore((state) => state.token);
  const contact = useContactVerification('driver');
  const { driver, privateProfile, pending, loading } = info.record;

  if (loading) return <ActivityIndicator color={COLORS.primary} style={styles.loading} />;
  return (
    <ScrollView
      style={APP_SURFACE.page}
      contentContainerStyle={styles.content}
      refreshControl={<PullToRefresh refreshing={info.pullRefreshing} onRefresh={info.pullRefresh} />}
    >
      {driver && <DriverProfileSummary driver={driver} token={token} />}
      {info.failure && <PrivateProfileLoadError message={info.failure} loading={info.busy} onRetry={info.refresh} />}
      {pending && <PendingNotice pending={pending} />}
      <View style={ACCOUNT_PROFILE_CARD_STYLE}>
        <Text role="heading" aria-level={2} style={ACCOUNT_PROFILE_HEADING_STYLE}>
          THÔNG TIN HỒ SƠ
        </Text>
        <AccountProfileSection presentation="plain">
          <PrivateInfoSection
            driver={driver}
            privateProfile={privateProfile}
            pending={pending}
            contact={contact}
            editable={info.editable}
            onEditPhone={onEditPhone}
          />
          {driver && (
            <InlineEditableProfileRow
              label="Thông tin xe"
              value={driverVehicleName(driver)}
              emptyValueLabel="—"
              appearance="plain"
              compact
              personalCard
              last
            />
          )}
        </AccountProfileSection>
      </View>
      <AccountManagementActions role="driver" profileDesign />
    </ScrollView>
  );
}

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
});
