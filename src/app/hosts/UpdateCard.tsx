/*
 * Draws the card that sends the user to the app store, and reports to its parent whether it is on
 * screen. Layout reports true once the card has a size, and unmounting reports false. A press runs
 * `openStore`, which tries two addresses in turn and shows an alert if neither opens.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { storeTargets } from '@/core/config/appUpdateRules';
import { hasSize } from '@/core/screen/startupLayout';
import { showAlert } from '@/platform/alert';
import { openUrl } from '@/platform/links';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '@/ui/headers/brand';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SHADOW } from '@/ui/theme/tokens';

/** Asks the user to update. An outdated app offers nothing else. */
export function UpdateCard({ onDrawn }: { onDrawn?: (drawn: boolean) => void }) {
  const [opening, setOpening] = useState(false);
  // The cleanup also runs when `onDrawn` changes, so a callback that is new on each render would
  // be told false each time.
  useEffect(() => () => onDrawn?.(false), [onDrawn]);

  // The button shows its loading state until `openStore` settles. `openStore` handles failed links
  // itself, so the reset is reached after those too.
  const update = async () => {
    setOpening(true);
    await openStore();
    setOpening(false);
  };

  return (
    <ModalSurface maxWidth={380} style={styles.card}>
      <ScrollView
        bounces={false}
        overScrollMode="never"
        contentContainerStyle={styles.content}
        onLayout={(event) => onDrawn?.(hasSize(event))}
      >
        <BrandLogo size={BRAND_LOGO_SIZE.modal} />
        <Text role="heading" style={styles.title}>
          Đã có phiên bản mới
        </Text>
        <Text style={styles.text}>Vui lòng cập nhật zuvo để tiếp tục sử dụng các chức năng mới và ổn định hơn.</Text>
        <Button
          modern
          icon="open-outline"
          title={opening ? 'Đang mở cửa hàng…' : 'Cập nhật ngay'}
          loading={opening}
          onPress={update}
          style={styles.button}
        />
      </ScrollView>
    </ModalSurface>
  );
}

async function openStore(): Promise<void> {
  // `useUpdateCheck` demands an update only if there is a store target, so null is not expected
  // here. In that case the press does nothing.
  const store = storeTargets();
  if (!store) return;
  try {
    // The `await` keeps a rejection of the fallback inside this `try`. If `primary` fails and
    // `fallback` opens, no alert appears; if both fail, the alert tells the user to find the app
    // by hand.
    await openUrl(store.primary).catch(() => openUrl(store.fallback));
  } catch {
    showAlert('Không mở được cửa hàng ứng dụng', 'Vui lòng mở App Store hoặc Google Play và tìm zuvo để cập nhật.');
  }
}

/**
 * `content` centres its children, so the button needs `alignSelf: 'stretch'` to fill the card's
 * width.
 */
const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, ...SHADOW.card },
  content: { alignItems: 'center', padding: 24, gap: 12 },
  title: { ...ACCOUNT_TYPOGRAPHY.title, fontSize: 18, color: COLORS.text, textAlign: 'center' },
  text: { ...APP_TEXT.body, textAlign: 'center' },
  button: { alignSelf: 'stretch', marginTop: 8 },
});
