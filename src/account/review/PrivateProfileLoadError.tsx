import { StyleSheet, View } from 'react-native';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

interface Props {
  /** Why it failed. Shown once, in a popup. */
  message?: string | null;
  loading?: boolean;
  onRetry: () => void;
}

/** Shown in place of private data that could not be read. */
export function PrivateProfileLoadError({ message, loading = false, onRetry }: Props) {
  // Null while it loads, so that a second failure shows a popup again.
  useOperationErrorPopup(loading ? null : message, 'private-profile-read');
  return (
    <View style={styles.card}>
      <Button title="Thử lại" variant="outline" loading={loading} onPress={onRetry} />
    </View>
  );
}

const styles = StyleSheet.create({ card: { ...APP_SURFACE.card, padding: SPACING.lg } });
