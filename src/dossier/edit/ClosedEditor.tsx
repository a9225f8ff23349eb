import { ActivityIndicator, StyleSheet, Text } from 'react-native';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { APP_TEXT } from '@/ui/theme/appTheme';

interface Props {
  title: string;
  loading: boolean;
  /** Why the form cannot open. Absent while that is not known. */
  text?: string | false;
  onBack: () => void;
  onHelp?: () => void;
  /** Reads the dossier again after a failure. */
  onRetry?: () => void;
}

/** Shown in place of a form that cannot open, or not yet. */
export const ClosedEditor = ({ title, loading, text, onBack, onHelp, onRetry }: Props) => (
  <AccountEditScreenLayout
    title={title}
    onBack={onBack}
    onCancel={onBack}
    onHelp={onHelp}
    actionLabel="Thử lại"
    onSubmit={onRetry}
  >
    {loading && <ActivityIndicator accessibilityLabel="Đang tải" style={styles.loading} />}
    {!loading && text && <Text style={APP_TEXT.muted}>{text}</Text>}
  </AccountEditScreenLayout>
);

const styles = StyleSheet.create({
  loading: { marginVertical: 24 },
});
