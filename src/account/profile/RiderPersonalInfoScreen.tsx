import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { ACCOUNT_PROFILE_CARD_STYLE, ACCOUNT_PROFILE_HEADING_STYLE } from '@/ui/account/AccountProfileSection';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { profileService } from '@/wallet/profileService';
import { useContactVerification } from '../contact/useContactVerification';
import { PrivateProfileLoadError } from '../review/PrivateProfileLoadError';
import { fieldIn, type ProfileReviewView } from '../review/riderReviewModel';
import { riderAccountVerified } from '../review/riderReviewRules';
import { useRiderReview } from '../review/useRiderReview';
import { type PersonalInfoEdit, PersonalInfoEditors } from './PersonalInfoEditors';
import { type PersonalInfoRow, personalInfoRows } from './personalInfoRows';
import { RiderAccountSummaryCard } from './RiderAccountSummaryCard';

type Props = NativeStackScreenProps<RiderRoutes, 'RiderPersonalInfo'>;

/** The rider's personal information. Each row opens the editor for its value. */
export function RiderPersonalInfoScreen({ navigation, route }: Props) {
  const { token, profile } = useAuthStore();
  const review = useRiderReview();
  const { view, loading, failed, error } = review;
  const contact = useContactVerification('rider');
  const { pullRefreshing, runPullRefresh } = usePullToRefresh(`${token}`);
  const [edit, setEdit] = useState<PersonalInfoEdit | null>(null);
  useWayToFirstPhone({ navigation, route }, view);

  const open = ({ key }: PersonalInfoRow) => {
    if (key === 'phone' && !view?.phone) return enterFirstPhone(navigation);
    const what = key === 'emergencyContact' ? view && fieldIn(view, key) : key;
    if (profile && what) setEdit({ accountId: profile.id, what });
  };

  return (
    <>
      <ScrollView
        style={APP_SURFACE.page}
        contentContainerStyle={styles.content}
        refreshControl={
          <PullToRefresh refreshing={pullRefreshing} onRefresh={() => void runPullRefresh(review.refresh)} />
        }
      >
        {!view && loading && !failed && <ActivityIndicator color={COLORS.primary} />}
        {(failed || error) && (
          <PrivateProfileLoadError message={error} loading={loading} onRetry={() => void review.refresh()} />
        )}
        {view && <Summary view={view} navigation={navigation} />}
        {view && (
          <View style={ACCOUNT_PROFILE_CARD_STYLE}>
            <Text role="heading" aria-level={2} style={ACCOUNT_PROFILE_HEADING_STYLE}>
              THÔNG TIN HỒ SƠ
            </Text>
            {personalInfoRows(view, contact).map((row, index, { length }) => (
              <InlineEditableProfileRow
                key={row.key}
                label={row.label}
                required={row.required}
                value={row.value}
                emptyValueLabel="—"
                pendingValue={row.pendingValue}
                refusedValue={row.refusedValue}
                verificationStatus={row.status}
                verificationLabel={row.statusLabel}
                reviewCaption
                reviewCaptionText={row.statusLabel}
                appearance="plain"
                compact
                personalCard
                last={index === length - 1}
                editable={row.editable}
                editPresentation="modal"
                editDisabled={row.key === 'emergencyContact' && (loading || failed)}
                onEdit={() => open(row)}
              />
            ))}
          </View>
        )}
      </ScrollView>
      <PersonalInfoEditors edit={edit} review={review} onClose={() => setEdit(null)} />
    </>
  );
}

/**
 * If a rider was sent here because they have no phone number, opens the page to enter it. Only once, because they may
 * return without one.
 */
function useWayToFirstPhone({ navigation, route }: Props, view: ProfileReviewView | null): void {
  const { completePhone = false, returnToBooking } = route.params ?? {};
  const isMissing = completePhone && view !== null && !view.phone;
  useEffect(() => {
    if (!isMissing) return;
    navigation.setParams({ completePhone: false });
    enterFirstPhone(navigation, returnToBooking);
  }, [isMissing, navigation, returnToBooking]);
}

/**
 * The session may still hold a number that the account no longer has. It is removed first, because the next page would
 * otherwise offer to change it.
 */
function enterFirstPhone(navigation: Props['navigation'], returnToBooking?: boolean): void {
  const { profile, syncProfile } = useAuthStore.getState();
  if (profile?.phone) void syncProfile({ id: profile.id, role: profile.role, phone: '' });
  navigation.navigate('RiderContactEdit', { field: 'phone', returnToBooking });
}

function Summary({ view, navigation }: Pick<Props, 'navigation'> & { view: ProfileReviewView }) {
  const { token, profile } = useAuthStore();
  const { value: account } = useServerRecord({ subject: 'rider-personal-account-summary', read: readAccount });
  if (!profile) return null;
  return (
    <RiderAccountSummaryCard
      account={{ name: view.name ?? profile.name, phone: view.phone ?? '', avatar: profile.avatar }}
      walletBalance={account?.id === profile.id ? account.referralTotal : undefined}
      token={token}
      verified={riderAccountVerified(view, profile.id)}
      onAvatarPress={() => navigation.navigate('RiderTabs', { screen: 'RiderProfile', params: { openAvatar: true } })}
      onWalletPress={() => navigation.navigate('RiderReferralWallet')}
    />
  );
}

const readAccount = () => profileService.getMe({ skipNetworkNotice: true });

const styles = StyleSheet.create({ content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.lg } });
