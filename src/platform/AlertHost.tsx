/*
 * Draws the current alert as a modal of the app's own, and nothing while there is none. The alert
 * lives in a store outside React: the host subscribes to it, and `DrawnAlert` only asks the store
 * to close the alert, passing the pressed button if there was one. The modal disappears when the
 * store then reports another alert or none.
 */
import { useSyncExternalStore } from 'react';
import { Modal, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { closeDrawnAlert, drawnAlert, onDrawnAlert } from './alertOnScreen';
import type { PendingAlert } from './alertQueue';
import { usePressPause } from './pressPause';

/** Mounted once in the app root. Draws the alerts that the phone's own dialog cannot show. */
export function AlertHost(): React.ReactElement | null {
  // `drawnAlert` has to return the same object until the alert changes, since React compares the
  // snapshots by identity and renders again for a new one.
  const alert = useSyncExternalStore(onDrawnAlert, drawnAlert, drawnAlert);
  // Each alert gets a new modal, because the newest modal lies above all others.
  return alert && <DrawnAlert key={alert.id} alert={alert} />;
}

/**
 * Button texts serve as React keys, so the buttons of one alert need different texts.
 */
function DrawnAlert({ alert }: { alert: PendingAlert }) {
  const { title, message, buttons, cancelable } = alert;
  usePressPause();
  // Serves both the system's back request and a tap beside the card. If the alert is not
  // cancelable, neither does anything and a button must be pressed.
  const dismiss = () => {
    if (cancelable) closeDrawnAlert(alert);
  };
  // Texts of 6 and 14 characters share a row; if one has 15, or there are three buttons, all are
  // stacked.
  const sideBySide = buttons.length === 2 && buttons.every((button) => button.text.length <= 14);

  // The shade is a sibling drawn before the card, not its parent. A touch on the card therefore
  // never reaches the shade's handler and cannot dismiss the alert.
  return (
    <Modal
      aria-label={title || message}
      transparent
      animationType="none"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={dismiss}
    >
      <View style={styles.screen}>
        <View onStartShouldSetResponder={() => true} onResponderRelease={dismiss} style={styles.shade} />
        <View role="alertdialog" aria-label={title || message} style={styles.card}>
          <ScrollView style={styles.scroll} contentContainerStyle={styles.texts}>
            {title ? <Text style={styles.title}>{title}</Text> : null}
            {message ? <Text style={styles.message}>{message}</Text> : null}
          </ScrollView>
          <View style={sideBySide && styles.sideBySide}>
            {buttons.map((button, index) => (
              <Pressable
                key={button.text}
                role="button"
                onPress={() => closeDrawnAlert(alert, button)}
                style={({ pressed }) => [
                  styles.button,
                  sideBySide && styles.half,
                  sideBySide && index > 0 && styles.second,
                  pressed && styles.pressed,
                ]}
              >
                <Text style={[styles.buttonText, styles[button.style ?? 'default']]}>{button.text}</Text>
              </Pressable>
            ))}
          </View>
        </View>
      </View>
    </Modal>
  );
}

/**
 * Holds only the colour; the widths in `button` and `second` decide which edges show a line.
 */
const line = { borderColor: '#EDF1F7' };
/**
 * On a screen 360 wide, the padding leaves the card 296; from 404 on it stays at 340. The card
 * cannot outgrow the screen, and only `scroll` may shrink, so a long message scrolls while the
 * buttons stay visible.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32 },
  shade: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(15, 23, 42, 0.45)' },
  card: {
    width: '100%',
    maxWidth: 340,
    maxHeight: '100%',
    borderRadius: 20,
    backgroundColor: '#FFFFFF',
    overflow: 'hidden',
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  texts: { paddingHorizontal: 24, paddingVertical: 22, gap: 8 },
  title: { fontSize: 17, lineHeight: 24, fontWeight: '600', color: '#172137', textAlign: 'center' },
  message: { fontSize: 15, lineHeight: 22, color: '#475569', textAlign: 'center' },
  sideBySide: { flexDirection: 'row' },
  button: {
    ...line,
    minHeight: 50,
    borderTopWidth: 1,
    paddingHorizontal: 16,
    paddingVertical: 12,
    justifyContent: 'center',
  },
  half: { flex: 1 },
  second: { borderLeftWidth: 1 },
  pressed: { backgroundColor: '#F1F5F9' },
  buttonText: { fontSize: 16, lineHeight: 22, textAlign: 'center' },
  default: { fontWeight: '600', color: '#0068FF' },
  cancel: { color: '#64748B' },
  destructive: { fontWeight: '600', color: '#DC2626' },
});
