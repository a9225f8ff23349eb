/*
 * Draws a round button over a list that runs the caller's request and tells the user how it ended.
 * A press takes a check from `begin`, makes an abort signal from it and runs `onPress` under
 * `runNetworkAction` with that signal. The same check then decides whether success is announced or
 * a failure alerted. Until the request settles, the button is disabled and shows a spinner.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { extractFormError } from '@/core/api/apiErrors';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { startVisit } from '@/core/screen/visit';
import { announce } from '@/platform/announce';
import { APP_UI, PRESSED } from '../theme/appTheme';
import { COLORS, SHADOW } from '../theme/tokens';
import { AppIcon } from './AppIcon';

interface Props {
  /** Must send its requests with the signal. Only then do they wait for a lost connection. */
  onPress: (signal: AbortSignal) => Promise<unknown>;
  visible?: boolean;
  /** For the rider's inbox, above its bottom menu. */
  presentation?: 'rider-floating';
}

/** Floats over the lower right corner of a list. */
export function MarkAllReadButton({ onPress, visible = true, presentation }: Props) {
  const insets = useSafeAreaInsets();
  const begin = useFocusedRequestScope('mark-all-read');
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);
  // Stands below the hooks, because React needs the same hooks in each render. A hidden button
  // stays mounted and keeps its running state.
  if (!visible) return null;

  const press = async () => {
    const isHere = begin();
    // `busy` changes only with the next render. The ref changes at once, so a second press before
    // that render sends no second request.
    if (!isHere || isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      const { signal } = startVisit(isHere);
      await runNetworkAction(signal, () => onPress(signal));
      if (isHere()) announce('Đã đọc tất cả');
    } catch (error) {
      const text = extractFormError(error, 'Chưa đánh dấu đã đọc. Vui lòng thử lại.');
      // No alert is shown if the error yields no text or the user has gone elsewhere.
      if (text && isHere()) void showQueuedAlert('Chưa đánh dấu đã đọc', text, { isCurrent: isHere });
    } finally {
      // Runs after success and failure alike; otherwise one failed request would leave the button
      // disabled.
      isRunning.current = false;
      setBusy(false);
    }
  };

  const isRider = presentation === 'rider-floating';
  return (
    <Pressable
      role="button"
      aria-label="Đánh dấu tất cả là đã đọc"
      aria-disabled={busy}
      aria-busy={busy}
      disabled={busy}
      hitSlop={6}
      onPress={press}
      style={({ pressed }) => [
        styles.button,
        isRider ? styles.riderButton : [styles.primaryButton, { bottom: insets.bottom + 16 }],
        pressed && PRESSED,
      ]}
    >
      {busy ? (
        <ActivityIndicator color={isRider ? '#0054D8' : COLORS.onPrimary} />
      ) : (
        <AppIcon
          name={isRider ? 'checkmark-done-outline' : 'checkmark-circle-outline'}
          size={25}
          color={isRider ? '#0054D8' : COLORS.onPrimary}
        />
      )}
    </Pressable>
  );
}

/**
 * The primary look gets its `bottom` while rendering: a bottom inset of 34 gives 50. The rider
 * look stays at 16.
 */
const styles = StyleSheet.create({
  button: { position: 'absolute', alignItems: 'center', justifyContent: 'center' },
  primaryButton: {
    ...SHADOW.card,
    shadowOpacity: 0.2,
    elevation: 4,
    right: 16,
    width: 52,
    height: 52,
    borderRadius: 26,
    backgroundColor: COLORS.primary,
  },
  riderButton: {
    right: 20,
    bottom: 16,
    width: 48,
    height: 48,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: APP_UI.border,
    backgroundColor: COLORS.background,
  },
});
