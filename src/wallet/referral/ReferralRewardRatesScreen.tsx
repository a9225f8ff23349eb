import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { AppIcon } from '@/ui/controls/AppIcon';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { EMPTY_CONTENT_STYLE, FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { profileService } from '../profileService';
import { type ReferralRewardGroup, referralRewardGroups } from './referralRewards';

/** The kinds of invitations that the account is rewarded for. */
export function ReferralRewardRatesScreen() {
  const { bottom } = useSafeAreaInsets();
  const info = useServerRecord({
    subject: 'referral-rewards',
    read: () => profileService.getReferralInfo(),
    failure: { title: 'Chưa thể hoàn tất', text: 'Không tải được thông tin thưởng giới thiệu.' },
  });
  const groups = info.value && referralRewardGroups(info.value);

  return (
    <ScrollView
      contentContainerStyle={[
        FORM_CONTENT_STYLE,
        { paddingBottom: SPACING.xxl + bottom },
        groups?.length === 0 && EMPTY_CONTENT_STYLE,
      ]}
      refreshControl={<PullToRefresh refreshing={info.refreshing} onRefresh={info.refresh} />}
    >
      <View style={styles.card}>
        {groups ? (
          <Groups groups={groups} />
        ) : (
          <LoadingOrFailed failed={info.error !== null} retrying={info.loading} onRetry={info.refresh} />
        )}
      </View>
    </ScrollView>
  );
}

function Groups({ groups }: { groups: ReferralRewardGroup[] }) {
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
  nothing: { ...APP_TEXT.muted, padding: SPACING.xxl, textAlign: 'center' },
  group: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md, paddingVertical: SPACING.md },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  title: { ...APP_TEXT.body, flex: 1 },
});
