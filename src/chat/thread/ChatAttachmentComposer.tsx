import { useEffect, useState } from 'react';
import { ActivityIndicator, Image, StyleSheet, Text, View } from 'react-native';
import { AnnouncedText, useAnnouncement } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import { isOutdated } from './draftPosition';
import type { ChatAttachmentDraft } from './outbox';
import type { ChatAttachments } from './useChatAttachments';

/** The photo or position that is about to be sent, shown above the text entry. */
export function ChatAttachmentComposer({ attachment, enabled }: { attachment: ChatAttachments; enabled: boolean }) {
  const { draft, isSending, busy, error, send, refreshLocation, cancel } = attachment;
  useAnnouncement(draft && !isSending ? CHOSEN[draft.kind] : '', draft?.key ?? '');
  if (!draft && !error) return null;
  const isOff = !enabled || busy;

  return (
    <View style={styles.panel}>
      {draft?.kind === 'IMAGE' && (
        <Image source={{ uri: draft.uri }} resizeMode="contain" style={styles.photo} aria-label="Ảnh sắp gửi" />
      )}
      {draft?.kind === 'LOCATION' && <ChosenPosition key={draft.key} draft={draft} />}
      {error && (
        <AnnouncedText role="alert" style={[styles.text, styles.error]}>
          {error}
        </AnnouncedText>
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

function ChosenPosition({ draft }: { draft: Extract<ChatAttachmentDraft, { kind: 'LOCATION' }> }) {
  const { latitude, longitude, accuracy } = draft.location;
  const [isOld, setOld] = useState(() => isOutdated(draft));
  useEffect(() => {
    const timer = setInterval(() => setOld(isOutdated(draft)), 1_000);
    return () => clearInterval(timer);
  }, [draft]);

  return (
    <Text style={styles.text}>
      {isOld
        ? 'Vị trí hiện tại sẽ được lấy lại khi gửi.'
        : `Vị trí hiện tại: ${latitude.toFixed(6)}, ${longitude.toFixed(6)}\nĐộ chính xác khoảng ${Math.round(accuracy)} m.`}
    </Text>
  );
}

const SEND = { IMAGE: 'Gửi ảnh', LOCATION: 'Chia sẻ vị trí' };
const CHOSEN = { IMAGE: `Ảnh sắp gửi. Nhấn ${SEND.IMAGE}.`, LOCATION: `Vị trí sắp gửi. Nhấn ${SEND.LOCATION}.` };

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
