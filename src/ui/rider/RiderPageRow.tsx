import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ProfileReviewStatusIcon } from '../account/ProfileReviewStatusIcon';
import { REQUIRED_REVIEW_WARNING_LABEL } from '../account/profileStatus';
import { RiderGlyph, type RiderGlyphName } from './RiderGlyph';
import { RIDER_PAGE } from './riderPage';

interface Props {
  icon: RiderGlyphName;
  title: string;
  onPress?: () => void;
  last?: boolean;
  /** Announced as a link. */
  link?: boolean;
  reviewWarning?: boolean;
}

export function RiderPageRow({ icon, title, onPress, last, link, reviewWarning }: Props) {
  return (
    <Pressable
      role={link ? 'link' : 'button'}
      aria-label={reviewWarning ? `${title}, ${REQUIRED_REVIEW_WARNING_LABEL}` : title}
      onPress={onPress}
      style={({ pressed }) => [styles.row, !last && styles.separated, pressed && styles.pressed]}
    >
      <View style={styles.tile}>
        <RiderGlyph name={icon} size={22} color={RIDER_PAGE.blue} />
      </View>
      <Text style={styles.title}>{title}</Text>
      {reviewWarning ? (
        <ProfileReviewStatusIcon state="pending" label={REQUIRED_REVIEW_WARNING_LABEL} inNamedRow />
      ) : null}
      <RiderGlyph name="chevron-forward" size={15} color="#BDC5DA" />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 12,
    backgroundColor: '#FFFFFF',
  },
  separated: { borderBottomWidth: 1, borderBottomColor: RIDER_PAGE.border },
  pressed: { opacity: 0.65 },
  tile: {
    width: 36,
    height: 36,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#EFF6FF',
  },
  title: { flex: 1, fontSize: 15, lineHeight: 22, fontWeight: '500', color: RIDER_PAGE.ink },
});
