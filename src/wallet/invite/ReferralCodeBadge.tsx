/*
 * Shows a referral code as a button and confirms a successful copy by swapping its icon for a
 * moment. A press writes the code to the clipboard, then sets `copied` and starts a timer that
 * takes it back. The timer's id lives in a ref, so that both a new press and the unmounting can
 * cancel it.
 */
import { useEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { setClipboard } from '@/platform/clipboard';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

const COPIED_SHOWN_MS = 1_500;

/** Shows the referral code. A press copies it. */
export function ReferralCodeBadge({ code }: { code: string }) {
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const copy = async () => {
    // A rejected write counts as a refused one: the icon stays as it is, and no error leaves the
    // press handler.
    if (!(await setClipboard(code).catch(() => false))) return;
    // Without this, presses at 0 ms and 1,000 ms would end the checkmark at 1,500 ms instead of
    // 2,500 ms.
    clearTimeout(timer.current);
    setCopied(true);
    timer.current = setTimeout(() => setCopied(false), COPIED_SHOWN_MS);
  };

  return (
    <Pressable
      role="button"
      aria-label={`Sao chép mã giới thiệu ${code}`}
      onPress={copy}
      style={({ pressed }) => [styles.badge, pressed && PRESSED]}
    >
      <Text selectable style={styles.code}>
        {code}
      </Text>
      <AppIcon name={copied ? 'checkmark' : 'copy-outline'} color={copied ? COLORS.success : COLORS.primary} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  badge: {
    ...APP_SURFACE.softCard,
    alignSelf: 'stretch',
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  code: { ...APP_TEXT.heading, flex: 1, textAlign: 'center', letterSpacing: 1 },
});
