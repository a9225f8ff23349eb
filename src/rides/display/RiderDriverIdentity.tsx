/*
 * Lays out a driver's picture, name, plate, vehicle and likes in one row. Missing texts are
 * replaced by a general word, and the avatar falls back to an initial when there is no usable
 * picture. A failed load reaches useBrokenPicture through onError, and its answer makes the avatar
 * switch.
 */
import { StyleSheet, Text, View } from 'react-native';
import { RemoteImage } from '@/platform/RemoteImage';
import { AppIcon } from '@/ui/controls/AppIcon';
import { peerAvatarSource } from '@/ui/images/mediaSources';
import { useBrokenPicture } from '@/ui/images/useBrokenPicture';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS } from '@/ui/theme/tokens';
import type { RideDriver } from '../record/ride';

interface Props {
  driver: RideDriver;
  /** The token of the signed-in account: the server sends the picture only with it. */
  token: string | null;
  /**
   * Null, absent and empty all give the general word for a driver.
   */
  vehicleLabel?: string | null;
  /**
   * Shrinks the avatar from 52 to 42; the texts keep their size.
   */
  compact?: boolean;
  showLikes?: boolean;
}

/** What the rider needs to recognise the driver on the street. */
export function RiderDriverIdentity({ driver, token, vehicleLabel, compact = false, showLikes = true }: Props) {
  // An empty plate is dropped together with its separator, so '' without a vehicle label gives
  // just 'Tài xế'. likeCount is compared with null because a count of 0 is still shown.
  const { name, licensePlate, likeCount } = driver;
  return (
    <View style={styles.row}>
      <Avatar driver={driver} token={token} size={compact ? 42 : 52} />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.name}>
          {name || 'Tài xế'}
        </Text>
        <Text style={styles.vehicle}>{[licensePlate, vehicleLabel || 'Tài xế'].filter(Boolean).join(' · ')}</Text>
        {showLikes && likeCount != null && (
          <View style={styles.likes}>
            <AppIcon name="thumbs-up" size={12} />
            <Text style={styles.likeCount}>Lượt thích: {likeCount}</Text>
          </View>
        )}
      </View>
    </View>
  );
}

function Avatar({ driver, token, size }: { driver: RideDriver; token: string | null; size: number }) {
  const { id, name, avatar } = driver;
  const { isBroken, onError } = useBrokenPicture(avatar);
  const circle = { width: size, height: size, borderRadius: size / 2 };
  // A null source leads to the initial, just like a missing or broken avatar.
  const picture = avatar && !isBroken ? peerAvatarSource(token, 'driver', id, avatar) : null;
  if (picture) {
    return (
      <RemoteImage
        uri={picture.uri}
        headers={picture.headers}
        resizeMode="cover"
        resizeMethod="resize"
        accessibilityIgnoresInvertColors
        onError={onError}
        style={[styles.avatar, circle]}
      />
    );
  }
  // Spreading the name splits it by code points, so an emoji at the start is not cut in half as it
  // would be by name[0].
  return (
    <View aria-hidden style={[styles.avatar, circle]}>
      <Text style={styles.initial}>{[...(name || 'T')][0]}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  avatar: { alignItems: 'center', justifyContent: 'center', backgroundColor: COLORS.primaryLight },
  initial: { fontSize: FONT_SIZE.titleLg, fontWeight: FONT_WEIGHT.bold, color: COLORS.primary },
  texts: { flex: 1, gap: 2 },
  name: { fontSize: FONT_SIZE.title, lineHeight: 22, fontWeight: FONT_WEIGHT.semibold, color: COLORS.textStrong },
  vehicle: { fontSize: FONT_SIZE.small, lineHeight: 19, color: COLORS.muted },
  likes: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 4,
    marginTop: 2,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.primaryLight,
  },
  likeCount: { fontSize: FONT_SIZE.caption, lineHeight: 16, color: COLORS.primaryPressed },
});
