import { Pressable, StyleSheet, Text, View } from 'react-native';
import { readText } from '@/core/api/readFields';
import { formatNumber } from '@/core/text/format';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { AccountProfile } from '@/wallet/profileService';
import { ProfilePicture, useProfilePicture } from './ProfilePicture';

interface Props {
  account: Pick<AccountProfile, 'name' | 'phone' | 'avatar'> | null;
  /** The balance of the reward wallet. Anything but a number means that it is not known yet. */
  walletBalance: unknown;
  token: string | null;
  /** Everything required of the rider has been approved. */
  verified: boolean;
  onAvatarPress: () => void;
  onWalletPress: () => void;
}

/** The rider's picture, name and phone number, whether the account is verified, and the balance of their rewards. */
export function RiderAccountSummaryCard({
  account,
  walletBalance,
  token,
  verified,
  onAvatarPress,
  onWalletPress,
}: Props) {
  const picture = useProfilePicture(token, account?.avatar);
  const name = account?.name?.trim();
  return (
    <View style={styles.card}>
      <View style={styles.person}>
        <Pressable
          role="button"
          aria-label="Cập nhật ảnh đại diện"
          onPress={onAvatarPress}
          style={({ pressed }) => pressed && PRESSED}
        >
          <ProfilePicture picture={picture} name={name} size={AVATAR_SIZE} />
          <View style={styles.camera}>
            <AppIcon name="camera" size={13} color={APP_UI.white} />
          </View>
        </Pressable>
        <View style={styles.texts}>
          <Text maxFontSizeMultiplier={MAX_TEXT_SCALE} style={styles.name}>
            {name || 'Khách hàng'}
          </Text>
          <Text style={APP_TEXT.muted}>{account?.phone || 'Chưa bổ sung SĐT'}</Text>
          <View style={styles.review}>
            <View style={[styles.dot, verified && styles.verifiedDot]} />
            <Text {...ONE_LINE} style={styles.reviewText}>
              {verified ? 'Tài khoản đã xác minh' : 'Tài khoản đang xác minh'}
            </Text>
          </View>
        </View>
      </View>
      <Pressable role="button" onPress={onWalletPress} style={({ pressed }) => [styles.wallet, pressed && PRESSED]}>
        <AppIcon name="wallet-outline" size={20} color={APP_UI.link} />
        <Text {...ONE_LINE} style={styles.walletText}>
          Ví thưởng: {balanceLabel(walletBalance)}
        </Text>
        <AppIcon name="chevron-forward" size={17} color={APP_UI.muted} />
      </Pressable>
    </View>
  );
}

function balanceLabel(balance: unknown): string {
  const written = readText(balance)?.trim();
  const amount = written ? Number(written) : Number.NaN;
  return Number.isFinite(amount) ? `${formatNumber(amount)} đ` : 'Xem số dư';
}

const AVATAR_SIZE = 64;
const MAX_TEXT_SCALE = 1.5; // there is little room beside the picture
const ONE_LINE = {
  numberOfLines: 1,
  adjustsFontSizeToFit: true,
  minimumFontScale: 0.8,
  maxFontSizeMultiplier: MAX_TEXT_SCALE,
};

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  person: { flexDirection: 'row', alignItems: 'center', gap: SPACING.lg, padding: SPACING.lg },
  camera: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: APP_UI.white,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: APP_UI.link,
  },
  texts: { flex: 1, gap: 2 },
  name: { ...APP_TEXT.heading, fontSize: 18 },
  review: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#F5B82E' },
  verifiedDot: { backgroundColor: '#10B98D' },
  reviewText: { ...APP_TEXT.muted, flexShrink: 1 },
  wallet: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.sm,
    borderTopWidth: 1,
    borderTopColor: APP_UI.border,
  },
  walletText: { ...APP_TEXT.body, flex: 1 },
});
