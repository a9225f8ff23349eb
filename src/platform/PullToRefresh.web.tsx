import { Pressable, StyleSheet, Text, View } from 'react-native';
import { retryBrokenPictures } from './brokenPictures';
import type { PullToRefreshProps } from './PullToRefresh';

/** A mouse cannot pull, so browsers show a button above the content. */
export function PullToRefresh({ refreshing, onRefresh, style, children }: PullToRefreshProps): React.ReactElement {
  const refresh = () => {
    retryBrokenPictures();
    onRefresh();
  };
  return (
    <View style={[styles.fill, style]}>
      <Pressable role="button" disabled={refreshing} onPress={refresh} style={styles.button}>
        <Text style={styles.text}>{refreshing ? 'Đang tải…' : 'Tải lại'}</Text>
      </Pressable>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flexGrow: 1, flexShrink: 1 }, // The style that a list has by default.
  button: { alignSelf: 'center', paddingHorizontal: 12, paddingVertical: 8 },
  text: { fontSize: 13, lineHeight: 18, color: '#64748B' },
});
