import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useScreenRead } from '@/core/screen/useScreenRead';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { EMPTY_CONTENT_STYLE, FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { profileService } from '../profileService';
import { type ReferralRewardGroup, referralRewardGroups } from './referralRewards';

/** Which invitations bring the account a reward. */
export function ReferralRewardRatesScreen() {
  const { bottom } = useSafeAreaInsets();
  const owner = useAuthStore(signedInAccount);
  const info = useScreenRead(`referral-rewards:${owner}`, () => profileService.getReferralInfo(), {
    title: 'Chưa thể hoàn tất',
    text: 'Không tải được thông tin thưởng giới thiệu.',
  });
  const groups = info.value && referralRewardGroups(info.value);
  const isEmpty = groups?.length === 0 && !info.failed;

  return (
    <AdaptiveScreen bottomInset={false}>
      <ScrollView
        contentContainerStyle={[
          FORM_CONTENT_STYLE,
          { paddingBottom: SPACING.xxl + bottom },
          isEmpty && EMPTY_CONTENT_STYLE,
        ]}
        refreshControl={<PullToRefresh refreshing={info.refreshing} onRefresh={info.refresh} />}
      >
        <View style={styles.card}>
          {info.failed ? <Button title="Thử lại" variant="text" onPress={info.refresh} /> : <Groups groups={groups} />}
        </View>
      </ScrollView>
    </AdaptiveScreen>
  );
}

function Groups({ groups }: { groups: ReferralRewardGroup[] | null }) {
  if (!groups) return <ActivityIndicator color={COLORS.primary} style={styles.busy} />;
  if (groups.length === 0) return <Text style={styles.nothing}>Không có thông tin</Text>;
  return groups.map(({ key, icon, title }, index) => (
    <View key={key} style={[styles.group, index > 0 && styles.line]}>
      <View style={APP_SURFACE.iconTile}>
        <AppIcon name={icon} size={20} color={COLORS.primary} />
      </View>
      <Text style={styles.title}>{title}</Text>
    </View>
  ));
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, paddingHorizontal: SPACING.lg },
  busy: { padding: SPACING.xxl },
  nothing: { ...APP_TEXT.muted, padding: SPACING.xxl, textAlign: 'center' },
  group: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md, paddingVertical: SPACING.md },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  title: { ...APP_TEXT.body, flex: 1 },
});
