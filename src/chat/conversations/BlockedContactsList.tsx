import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/platform/alert';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { BlockedContact } from './rideContactBlockService';
import { useBlockedContacts } from './useBlockedContacts';

export function BlockedContactsList() {
  const { items, cursor, busy, error, load, unblock } = useBlockedContacts();
  const isLoading = busy === 'loading';

  return (
    <View style={[styles.list, items.length === 0 && styles.centred]}>
      {items.length > 0 && (
        <Text style={APP_TEXT.muted}>Chặn chỉ áp dụng trong chuyến hiện tại và tự hết khi chuyến kết thúc.</Text>
      )}
      {items.map((contact) => (
        <Contact key={contact.peerId} contact={contact} disabled={busy !== null} onUnblock={unblock} />
      ))}
      {items.length === 0 && !isLoading && !error && <EmptyState textOnly title="Chưa có liên hệ đã chặn." />}
      {isLoading && <ActivityIndicator color={COLORS.primary} />}
      {error && <Button variant="outline" title="Thử lại" disabled={busy !== null} onPress={() => load(cursor)} />}
      {cursor && !isLoading && !error && (
        <Button variant="outline" title="Xem thêm" disabled={busy !== null} onPress={() => load(cursor)} />
      )}
    </View>
  );
}

interface ContactProps {
  contact: BlockedContact;
  disabled: boolean;
  onUnblock: (peerId: string) => void;
}

/** The switch is always on: a contact that is no longer blocked leaves the list. */
function Contact({ contact: { peerId, peerPhoneMask }, disabled, onUnblock }: ContactProps) {
  const phone = peerPhoneMask ?? '***';
  const ask = () =>
    showAlert('Bạn có muốn bỏ chặn?', undefined, {
      buttons: [
        { text: 'Huỷ bỏ', style: 'cancel' },
        { text: 'Xác nhận', onPress: () => onUnblock(peerId) },
      ],
      cancelable: true,
    });
  return (
    <View style={styles.contact}>
      <Text style={styles.phone}>{phone}</Text>
      <AppSwitch value disabled={disabled} aria-label={`Chặn liên hệ ${phone}`} onValueChange={ask} />
    </View>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 1, gap: SPACING.md },
  centred: { justifyContent: 'center' },
  contact: {
    ...APP_SURFACE.card,
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.md,
  },
  phone: { ...APP_TEXT.heading, flex: 1, fontVariant: ['tabular-nums'] },
});
