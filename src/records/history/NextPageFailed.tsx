import { StyleSheet, View } from 'react-native';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

/** Shown at the end of the list if the next page could not be loaded. Without it, the list would look complete. */
export const NextPageFailed = ({ onRetry }: { onRetry: () => void }) => (
  <View style={styles.notice}>
    <AnnouncedText role="alert" style={styles.text}>
      Không tải thêm được.
    </AnnouncedText>
    <Button variant="outline" title="Thử tải thêm" onPress={onRetry} />
  </View>
);

const styles = StyleSheet.create({
  notice: { alignItems: 'center', gap: SPACING.md, paddingVertical: SPACING.md },
  text: { ...APP_TEXT.body, textAlign: 'center' },
});
