import { ActivityIndicator, Image, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import type { ChatAttachments } from './useChatAttachments';

/** The photo or position that is about to be sent, above the text entry. */
export function ChatAttachmentComposer({ attachment, enabled }: { attachment: ChatAttachments; enabled: boolean }) {
  const { draft, busy, error, send, refreshLocation, cancel } = attachment;
  if (!draft && !error) return null;
  const isOff = !enabled || busy;

  return (
    <View style={styles.panel}>
      {draft?.kind === 'IMAGE' && (
        <Image source={{ uri: draft.uri }} resizeMode="contain" style={styles.photo} aria-label="Ảnh sắp gửi" />
      )}
      {draft?.kind === 'LOCATION' && (
        <Text style={styles.text}>
          {`Vị trí hiện tại: ${draft.location.latitude.toFixed(6)}, ${draft.location.longitude.toFixed(6)}\n`}
          {`Độ chính xác khoảng ${Math.round(draft.location.accuracy)} m.`}
        </Text>
      )}
      {error && (
        <Text role="alert" style={[styles.text, styles.error]}>
          {error}
        </Text>
      )}
      {busy && <ActivityIndicator color={COLORS.primary} style={styles.spinner} />}
      <View style={styles.buttons}>
        {draft?.kind === 'LOCATION' && (
          <Button variant="text" title="Lấy lại vị trí" disabled={isOff} onPress={refreshLocation} />
        )}
        <Button variant="neutral" title="Huỷ" disabled={busy} onPress={cancel} />
        {draft && <Button title={error ? 'Thử gửi lại' : SEND[draft.kind]} disabled={isOff} onPress={send} />}
      </View>
    </View>
  );
}

const SEND = { IMAGE: 'Gửi ảnh', LOCATION: 'Chia sẻ vị trí' };

const styles = StyleSheet.create({
  panel: {
    gap: SPACING.md,
    marginBottom: SPACING.sm,
    padding: SPACING.md,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  photo: { width: '100%', height: 160, borderRadius: RADIUS.button },
  text: APP_TEXT.body,
  error: { color: COLORS.danger },
  spinner: { position: 'absolute', top: SPACING.md, right: SPACING.md },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: SPACING.sm },
});
