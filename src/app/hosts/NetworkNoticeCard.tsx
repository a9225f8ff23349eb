/*
 * Draws one network notice as a modal card over a shaded screen, with its message and its buttons.
 * The card keeps no state: closing it dismisses the notice in the store, and whoever renders the
 * card must then take it away. The system's close request takes the same path as a button but runs
 * no button's action.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { type NetworkNotice, useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';

/**
 * Button texts serve as React keys, so they must differ within a notice. An empty text is shown as
 * 'Đóng', and only the `cancel` style gets the outlined look.
 */
export function NetworkNoticeCard({ notice }: { notice: NetworkNotice }) {
  // Dismisses by id, so the call names this notice and not simply whichever one is current.
  const close = () => useNetworkNoticeStore.getState().dismiss(notice.id);

  return (
    <AppModal aria-label={notice.message} transparent animationType="fade" onRequestClose={close}>
      <View style={styles.shade}>
        <ModalSurface maxWidth={360} role="alertdialog" aria-label={notice.message} style={styles.card}>
          <ScrollView bounces={false} overScrollMode="never" contentContainerStyle={styles.content}>
            <Text style={styles.message}>{notice.message}</Text>
            {notice.buttons.map(({ text, style, onPress }) => (
              <Button
                key={text}
                modern
                title={text || 'Đóng'}
                variant={style === 'cancel' ? 'outline' : 'primary'}
                onPress={() => {
                  // This is the second of two quick taps.
                  if (useNetworkNoticeStore.getState().notice !== notice) return;
                  // Dismissed before the action runs, so a notice raised by `onPress` comes after
                  // this one is closed, and an action that throws does not keep the card open.
                  close();
                  onPress?.();
                }}
              />
            ))}
          </ScrollView>
        </ModalSurface>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  shade: { flex: 1, justifyContent: 'center', padding: 24, backgroundColor: 'rgba(15, 23, 42, 0.45)' },
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  content: { padding: 20, gap: 12 },
  message: { ...APP_TEXT.body, textAlign: 'center', marginBottom: 4 },
});
