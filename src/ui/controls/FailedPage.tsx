import { ScrollView, StyleSheet, Text } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { APP_TEXT } from '../theme/appTheme';
import { COLORS, SPACING } from '../theme/tokens';
import { Button } from './Button';

interface Props {
  onRetry: () => void;
  /** Missing if there is no screen to go back to. */
  onBack?: () => void;
}

/** Shown instead of a page that failed to render. */
export function FailedPage({ onRetry, onBack }: Props) {
  return (
    <SafeAreaView onLayout={useStartupScreenLayout()} style={styles.page}>
      <ScrollView contentContainerStyle={styles.content}>
        <Text role="heading" style={styles.title}>
          Chưa mở được trang này
        </Text>
        <Text style={styles.text}>{onBack ? 'Thử lại hoặc quay lại trang trước.' : 'Thử lại để tiếp tục.'}</Text>
        <Button modern title="Thử lại" onPress={onRetry} />
        {onBack && <Button modern variant="outline" title="Quay lại" onPress={onBack} />}
      </ScrollView>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  content: { flexGrow: 1, justifyContent: 'center', gap: SPACING.md, padding: SPACING.xxl },
  title: { ...APP_TEXT.heading, textAlign: 'center' },
  text: { ...APP_TEXT.body, textAlign: 'center', marginBottom: SPACING.md },
});
