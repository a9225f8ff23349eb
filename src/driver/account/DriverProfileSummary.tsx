import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { AccountProfileAvatar } from '@/account/profile/AccountProfileAvatar';
import { useAuthStore } from '@/core/session/authStore';
import { formatNumber } from '@/core/text/format';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { ACCOUNT_PROFILE_CARD_STYLE, ACCOUNT_PROFILE_HEADING_STYLE } from '@/ui/account/AccountProfileSection';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { IS_IPAD } from '@/ui/theme/screenLayout';
import { COLORS, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { type DriverRatings, driverRatings, wholeCount } from './driverRatings';

/** The driver's portrait, code and praise. Until the record has been read (null), the profile of the session is shown. */
export function DriverProfileSummary({ driver }: { driver: DriverProfile | null }) {
  const { token, profile } = useAuthStore();
  const { availableWidth } = useResponsiveLayout();
  const { name, avatar: picture, referralCode } = driver ?? profile ?? {};
  const isWide = IS_IPAD && availableWidth >= 700;
  const avatar = <AccountProfileAvatar name={name} avatar={picture} token={token} />;
  const content = (
    <>
      <View style={styles.identity}>
        <Text style={styles.code}>MÃ TÀI XẾ: {referralCode?.trim() || '—'}</Text>
        {driver && <DriverLikesCount count={driver.ratingFeedback?.likeCount ?? driver.likeCount} />}
      </View>
      {driver ? (
        <Ratings ratings={driverRatings(driver.ratingFeedback)} />
      ) : (
        <ActivityIndicator color={COLORS.primary} style={styles.loading} />
      )}
    </>
  );

  if (isWide) {
    return (
      <View style={[styles.card, styles.wide]}>
        <View style={styles.person}>
          {avatar}
          <Text style={styles.name}>{name}</Text>
        </View>
        <View style={styles.besidePerson}>{content}</View>
      </View>
    );
  }
  return (
    <View>
      <View style={styles.aboveCard}>{avatar}</View>
      <View style={[styles.card, styles.belowAvatar]}>{content}</View>
    </View>
  );
}

export function DriverLikesCount({ count }: { count: number | null | undefined }) {
  const likes = wholeCount(count);
  const text = likes === null ? '—' : `${formatNumber(likes)} lượt thích`;
  return (
    <View accessible role="img" aria-label={likes === null ? 'Chưa tải được lượt thích' : text} style={styles.likes}>
      <AppIcon name="thumbs-up" size={14} />
      <Text style={styles.likesText}>{text}</Text>
    </View>
  );
}

function Ratings({ ratings: { total, praised, praises, hasDetails } }: { ratings: DriverRatings }) {
  return (
    <View style={styles.ratings}>
      {praised.length > 0 && (
        <View style={styles.headings}>
          <Text role="heading" aria-level={2} style={styles.heading}>
            ĐÁNH GIÁ TÍCH CỰC
          </Text>
          <Text style={styles.heading}>{formatNumber(praises)} LƯỢT KHEN</Text>
        </View>
      )}
      {total === 0 && <Text style={APP_TEXT.muted}>Chưa có đánh giá sau chuyến.</Text>}
      {total !== 0 && !hasDetails && <Text style={APP_TEXT.muted}>Chưa có chi tiết đánh giá.</Text>}
      {total !== 0 &&
        praised.map(({ tag, label, count }) => (
          <View key={tag} accessible role="img" aria-label={`${label}: ${formatNumber(count)} lượt`} style={styles.bar}>
            <View style={[styles.fill, { width: `${total ? Math.min(100, (count / total) * 100) : 0}%` }]} />
            <AppIcon name="checkmark" size={16} />
            <Text style={styles.barLabel}>{label}</Text>
            <Text style={styles.barCount}>{formatNumber(count)}</Text>
          </View>
        ))}
    </View>
  );
}

const AVATAR_OVERLAP = 50;

const styles = StyleSheet.create({
  card: { ...ACCOUNT_PROFILE_CARD_STYLE, paddingBottom: SPACING.xl },
  wide: { flexDirection: 'row', gap: SPACING.xxl },
  person: { width: 200, gap: SPACING.md, alignItems: 'center' },
  name: { ...APP_TEXT.heading, textAlign: 'center' },
  besidePerson: { flex: 1 },
  aboveCard: { zIndex: 1, elevation: 2, marginBottom: -AVATAR_OVERLAP }, // Android draws by elevation first
  belowAvatar: { paddingTop: AVATAR_OVERLAP + SPACING.md },
  identity: { alignItems: 'center', gap: SPACING.sm },
  code: { ...APP_TEXT.heading, textAlign: 'center' },
  likes: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: APP_UI.blueSoft,
  },
  likesText: { ...APP_TEXT.muted, fontWeight: FONT_WEIGHT.medium, color: COLORS.primaryPressed, flexShrink: 1 },
  loading: { minHeight: 290 }, // about the height of likes and ratings, so that the rows below do not move
  ratings: { gap: SPACING.sm, marginTop: SPACING.lg },
  headings: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  heading: { ...ACCOUNT_PROFILE_HEADING_STYLE, marginBottom: 0 },
  bar: {
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.surfaceSubtle,
    overflow: 'hidden',
  },
  fill: { position: 'absolute', left: 0, top: 0, bottom: 0, backgroundColor: COLORS.primaryLight },
  barLabel: { ...APP_TEXT.body, flex: 1 },
  barCount: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium },
});
