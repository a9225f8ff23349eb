import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { APP_TEXT } from '../theme/appTheme';
import { COLORS, SPACING } from '../theme/tokens';
import { AnnouncedText } from './AnnouncedText';
import { Button } from './Button';

interface Props {
  /** The last reading failed: "Thử lại" is shown instead of the wheel. */
  failed: boolean;
  /** It is being read again. */
  retrying?: boolean;
  onRetry: () => void;
  /** Why the reading failed. Not needed if an alert has said why. */
  text?: string | null;
  /** What is read, for screen readers. */
  label?: string;
  style?: StyleProp<ViewStyle>;
}

/** Shown in place of data from the server that is still being read, or could not be read. */
export const LoadingOrFailed = ({ failed, retrying, onRetry, text, label = 'Đang tải', style }: Props) => (
  <View style={[styles.block, style]}>
    {failed ? (
      <>
        {text && (
          <AnnouncedText role="alert" style={styles.text}>
            {text}
          </AnnouncedText>
        )}
        <Button variant="outline" title="Thử lại" loading={retrying} onPress={onRetry} />
      </>
    ) : (
      <ActivityIndicator aria-label={label} color={COLORS.primary} />
    )}
  </View>
);

const styles = StyleSheet.create({
  block: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: SPACING.lg, padding: SPACING.xl },
  text: { ...APP_TEXT.body, textAlign: 'center' },
});
