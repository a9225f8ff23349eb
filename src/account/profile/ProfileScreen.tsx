import {
  CommonActions,
  type NavigationProp,
  type RouteProp,
  useFocusEffect,
  useNavigation,
  useRoute,
} from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderRoutes, RiderTabRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { useUnreadCount } from '@/notifications/unreadCounts';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { RiderTabHeader } from '@/ui/rider/RiderTabHeader';
import { useRiderTabScrollReset } from '@/ui/rider/useRiderTabScrollReset';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { useContactVerification } from '../contact/useContactVerification';
import { riderAccountVerified } from '../review/riderReviewRules';
import { ProfileAvatarEditModal } from './ProfileAvatarEditModal';
import { RiderAccountContent } from './RiderAccountContent';
import { useProfileAvatarEditor } from './useProfileAvatarEditor';
import { useRiderAccount } from './useRiderAccount';

const QrReferralModal = lazyScreen(async () => (await import('@/wallet/invite/QrReferralModal')).QrReferralModal);

/** The rider's account tab. */
export function ProfileScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const token = useAuthStore((state) => state.token);
  const content = useRiderTabScrollReset();
  const { account, loading, refreshing, refresh, markChanged, take } = useRiderAccount();
  const [isAvatarOpen, setAvatarOpen] = useAvatarDialog();
  const editor = useProfileAvatarEditor({
    isOpen: isAvatarOpen,
    onSaveStart: markChanged,
    onSaved: (profile) => {
      take(profile);
      setAvatarOpen(false);
    },
  });
  const { phoneReviewWarning } = useContactVerification('rider', true, true);

  if (loading) {
    return (
      <View style={styles.loading}>
        <Text style={APP_TEXT.muted}>Đang tải…</Text>
      </View>
    );
  }
  return (
    <View style={styles.page}>
      <Header />
      <AdaptiveScreen bottomInset={false}>
        <ScrollView
          ref={content}
          contentContainerStyle={SCREEN_CONTENT_STYLE}
          refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} />}
        >
          <RiderAccountContent
            account={account}
            walletBalance={account?.referralTotal}
            token={token}
            verified={riderAccountVerified(editor.reviewView, account?.id)}
            personalReviewWarning={phoneReviewWarning}
            onAvatarPress={() => setAvatarOpen(true)}
            onNavigate={(route) => navigation.dispatch(CommonActions.navigate(route))}
          />
        </ScrollView>
      </AdaptiveScreen>
      <ProfileAvatarEditModal
        visible={isAvatarOpen}
        profile={account}
        editor={editor}
        onClose={() => setAvatarOpen(false)}
      />
    </View>
  );
}

function Header() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const unread = useUnreadCount('notifications');
  const [isQrOpen, setQrOpen] = useState<boolean>(); // the dialog is loaded at the first press
  const openInbox = () =>
    navigation.navigate('RiderTabs', { screen: 'NotificationInbox', params: { tab: 'notifications' } });
  return (
    <>
      <RiderTabHeader unread={unread} onNotifications={openInbox} onQrPress={() => setQrOpen(true)} />
      {isQrOpen !== undefined && <QrReferralModal visible={isQrOpen} onClose={() => setQrOpen(false)} />}
    </>
  );
}

/**
 * Whether the avatar's dialog is open. A notification or another page can open it, once, with the parameter
 * `openAvatar`.
 */
function useAvatarDialog() {
  const navigation = useNavigation<NavigationProp<RiderTabRoutes, 'RiderProfile'>>();
  const { params } = useRoute<RouteProp<RiderTabRoutes, 'RiderProfile'>>();
  const isSignedIn = useAuthStore((state) => state.token !== null);
  const isAsked = isSignedIn && params?.openAvatar === true;
  const [isOpen, setOpen] = useState(false);
  useFocusEffect(
    useCallback(() => {
      if (!isAsked) return;
      setOpen(true);
      navigation.setParams({ openAvatar: false });
    }, [isAsked, navigation]),
  );
  return [isOpen, setOpen] as const;
}

const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center', ...APP_SURFACE.page },
});
