import { StyleSheet, Text, View } from 'react-native';
import { RemoteImage } from '@/platform/RemoteImage';
import { riderAvatarSource } from '@/ui/images/mediaSources';
import { useBrokenPicture } from '@/ui/images/useBrokenPicture';
import { COLORS, FONT_WEIGHT } from '@/ui/theme/tokens';

/** The signed-in account's own picture. `source` is null while there is none to show. */
export function useProfilePicture(token: string | null, avatar: string | null | undefined) {
  const { isBroken, onError } = useBrokenPicture(avatar && `${token} ${avatar}`);
  return { source: avatar && !isBroken ? riderAvatarSource(token, null, avatar) : null, onError };
}

interface Props {
  picture: ReturnType<typeof useProfilePicture>;
  name: string | null | undefined;
  size: number;
}

/** The account in a circle: its picture, or else the first letter of its name. */
export function ProfilePicture({ picture: { source, onError }, name, size }: Props) {
  const circle = { width: size, height: size, borderRadius: size / 2 };
  if (source) {
    return (
      <RemoteImage
        {...source}
        resizeMode="cover"
        resizeMethod="resize"
        accessibilityIgnoresInvertColors
        onError={onError}
        style={[styles.circle, circle]}
      />
    );
  }
  return (
    <View aria-hidden style={[styles.circle, circle]}>
      <Text allowFontScaling={false} style={[styles.letter, { fontSize: size * 0.4 }]}>
        {firstLetter(name)}
      </Text>
    </View>
  );
}

const firstLetter = (name: string | null | undefined) =>
  [...(name ?? '').normalize('NFC').trim()][0]?.toLocaleUpperCase('vi') ?? '?';

const styles = StyleSheet.create({
  circle: { alignItems: 'center', justifyContent: 'center', backgroundColor: COLORS.primaryLight },
  letter: { fontWeight: FONT_WEIGHT.semibold, color: COLORS.primary },
});
