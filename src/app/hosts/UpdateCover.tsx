import { ActivityIndicator, Modal, StyleSheet, Text } from 'react-native';
import { SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { UpdateCard } from './UpdateCard';

interface Props {
  /** True if the installed build is too old, false while the check is still running. */
  required: boolean;
  onCardDrawn?: (drawn: boolean) => void;
}

/**
 * A window of its own, so that neither the keyboard nor a screen reader reaches the app below it. It is no `AppModal`,
 * because that would make room for popups.
 */
export function UpdateCover({ required, onCardDrawn }: Props) {
  return (
    <Modal animationType="none" statusBarTranslucent navigationBarTranslucent onRequestClose={stay} aria-label={TITLE}>
      <SafeAreaProvider>
        <SafeAreaView style={styles.cover}>
          {required ? <UpdateCard onDrawn={onCardDrawn} /> : <Checking />}
        </SafeAreaView>
      </SafeAreaProvider>
    </Modal>
  );
}

const TITLE = 'Phiên bản ứng dụng';
const stay = () => {};

function Checking() {
  return (
    <>
      <ActivityIndicator size="large" color={COLORS.primary} />
      <Text style={styles.checking}>Đang kiểm tra phiên bản…</Text>
    </>
  );
}

const styles = StyleSheet.create({
  cover: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 24,
    backgroundColor: COLORS.pageBackground,
  },
  checking: { ...APP_TEXT.body, marginTop: 16 },
});
