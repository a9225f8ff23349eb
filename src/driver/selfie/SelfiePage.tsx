import type { ReactNode } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  children?: ReactNode;
  /** Nothing is known yet: shows a spinner. While the app starts, its splash screen stays. */
  checkingEntry?: boolean;
  /** False: drawn, but the camera is still starting. */
  presentationReady?: boolean;
}

/** The frame of everything that the selfie check shows. */
export function SelfiePage({ children, checkingEntry = false, presentationReady = true }: Props) {
  const onLayout = useStartupScreenLayout(presentationReady);
  return (
    // The key makes a new view for the content, because start-up waits for its layout.
    <SafeAreaView key={String(checkingEntry)} style={styles.page} onLayout={checkingEntry ? undefined : onLayout}>
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        {checkingEntry ? <ActivityIndicator size="large" color={COLORS.primary} /> : children}
      </ScrollView>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  content: { ...FORM_CONTENT_STYLE, flexGrow: 1, justifyContent: 'center', paddingBottom: 16, gap: 12 },
});
