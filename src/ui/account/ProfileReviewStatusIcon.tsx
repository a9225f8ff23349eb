import { StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '../controls/AppIcon';
import { PROFILE_REVIEW_STATE, type ProfileReviewState } from './profileStatus';

interface Props {
  state: ProfileReviewState;
  size?: number;
  /** Read aloud instead of the state's own name. */
  label?: string;
  /** Shows a short text beside the glyph. */
  caption?: boolean;
  captionText?: string;
  /** The surrounding button already names the state, so screen readers skip the mark. */
  inNamedRow?: boolean;
}

const CAPTIONS: Partial<Record<ProfileReviewState, string>> = {
  missing: 'Chưa bổ sung',
  pending: 'Đang chờ duyệt',
  rejected: 'Bị từ chối',
};

/** The small mark of an item that still needs something. A verified item has none. */
export function ProfileReviewStatusIcon({
  state,
  size = 18,
  label,
  caption = false,
  captionText,
  inNamedRow = false,
}: Props) {
  if (state === 'verified') return null;
  const look = PROFILE_REVIEW_STATE[state];
  const spoken = !inNamedRow && ({ accessible: true, role: 'img', 'aria-label': label ?? look.label } as const);
  const text = caption ? (captionText ?? CAPTIONS[state]) : undefined;
  return (
    <View {...spoken} style={styles.mark}>
      <AppIcon name={look.icon} size={caption ? Math.min(size, 14) : size} color={look.color} />
      {text ? (
        <Text numberOfLines={1} style={[styles.caption, { color: look.color }]}>
          {text}
        </Text>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  mark: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  caption: { fontSize: 10.5, lineHeight: 14, flexShrink: 1 },
});
