/*
 * Shows the blocked contacts and lets the user unblock them after a confirmation. The hook holds
 * the list and its paging state, and the component derives from them which of the contacts, empty
 * text, loader, retry or button for more appear. A confirmed press passes the contact's id back to
 * the hook.
 */
import { StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/platform/alert';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { BlockedContact } from './rideContactBlockService';
import { useBlockedContacts } from './useBlockedContacts';

export function BlockedContactsList() {
  const { items, wasRead, reading, failed, hasMore, refresh, loadMore, unblock, isUnblocking } = useBlockedContacts();
  // One flag covers reading and unblocking, so while one contact is being unblocked the switches
  // of all the others are disabled too.
  const isBusy = reading !== null || isUnblocking;

  // The empty text needs a finished read without failure, so it does not flash up before the first
  // answer. A refresh of a list already read shows no loader, but reading 'more' does. After a
  // failure, retry repeats what failed: loadMore for 'more', otherwise refresh.
  return (
    <View style={[styles.list, items.length === 0 && styles.centred]}>
      {items.length > 0 && (
        <Text style={APP_TEXT.muted}>Chặn chỉ áp dụng trong chuyến hiện tại và tự hết khi chuyến kết thúc.</Text>
      )}
      {items.map((contact) => (
        <Contact key={contact.id} contact={contact} disabled={isBusy} onUnblock={unblock} />
      ))}
      {items.length === 0 && wasRead && !failed && <EmptyState textOnly title="Chưa có liên hệ đã chặn." />}
      {(!wasRead || reading === 'more' || failed) && (
        <LoadingOrFailed failed={failed !== null} retrying={isBusy} onRetry={failed === 'more' ? loadMore : refresh} />
      )}
      {hasMore && !reading && !failed && (
        <Button variant="outline" title="Xem thêm" disabled={isBusy} onPress={loadMore} />
      )}
    </View>
  );
}

interface ContactProps {
  contact: BlockedContact;
  disabled: boolean;
  onUnblock: (contactId: string) => void;
}

/** The switch is always on: unblocked contacts leave the list. */
function Contact({ contact: { id, peerPhoneMask }, disabled, onUnblock }: ContactProps) {
  const phone = peerPhoneMask ?? '***';
  // Pressing the switch only asks. The contact is unblocked on confirmation, and cancelling
  // changes nothing.
  const ask = () =>
    showAlert('Bạn có muốn bỏ chặn?', undefined, {
      buttons: [
        { text: 'Huỷ bỏ', style: 'cancel' },
        { text: 'Xác nhận', onPress: () => onUnblock(id) },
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
