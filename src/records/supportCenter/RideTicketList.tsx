import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import type { AppRoutes } from '@/core/screen/routes';
import { formatDateTime } from '@/core/text/format';
import { formatRideCode } from '@/rides/record/rideCode';
import { useAnnouncement } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { SupportStatus, SupportTicket } from '../support/supportRecords';
import { ticketStyles } from '../support/ticketStyles';
import type { RideTickets } from './useRideTickets';

/** The earlier tickets about the ride. */
export function RideTicketList({ tickets: list, role }: { tickets: RideTickets; role: UserRole }) {
  const navigation = useNavigation<NavigationProp<AppRoutes>>();
  const { items: tickets, reading, failed, hasMore, refresh, loadMore, arrived } = list;
  const details = role === 'driver' ? 'DriverSupportTicketDetails' : 'RiderSupportTicketDetails';
  useAnnouncement(arrived ? captionOf(arrived) : '', arrived?.id ?? '');

  return (
    <View style={ticketStyles.card}>
      <Text role="heading" aria-level={2} style={APP_TEXT.heading}>
        Quản lý yêu cầu
      </Text>
      {failed && <Button variant="text" title="Thử lại" onPress={refresh} />}
      {tickets.length === 0 && !failed && (
        <Text style={styles.empty}>
          {reading ? 'Đang tải yêu cầu hỗ trợ…' : 'Chưa có yêu cầu hỗ trợ cho chuyến này.'}
        </Text>
      )}
      {tickets.map((ticket) => (
        <TicketCard
          key={ticket.id}
          ticket={ticket}
          onPress={() => navigation.navigate(details, { ticketId: ticket.id })}
        />
      ))}
      {hasMore && (
        <Button
          variant="text"
          title={reading === 'more' ? 'Đang tải…' : 'Tải thêm'}
          disabled={reading !== null}
          onPress={loadMore}
        />
      )}
    </View>
  );
}

const CAPTIONS: Record<SupportStatus, string> = {
  RECEIVED: 'Đã tiếp nhận',
  IN_PROGRESS: 'Đang xử lý',
  NEEDS_INFO: 'Cần bổ sung',
  RESOLVED: 'Đã giải quyết',
  CLOSED: 'Đã đóng',
};
const captionOf = ({ status }: SupportTicket) => CAPTIONS[status] ?? 'Đang cập nhật';

const TicketCard = ({ ticket, onPress }: { ticket: SupportTicket; onPress: () => void }) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.ticket, pressed && PRESSED]}>
    <View style={styles.head}>
      <Text style={ticketStyles.code}>{formatRideCode(ticket.id)}</Text>
      <Text style={[styles.status, ticket.urgent && styles.urgent]}>{captionOf(ticket)}</Text>
    </View>
    <Text style={styles.subject}>{ticket.subject || 'Yêu cầu hỗ trợ'}</Text>
    <Text style={APP_TEXT.muted}>Mã chuyến: {formatRideCode(ticket.rideId ?? '')}</Text>
    <Text style={APP_TEXT.muted}>{formatDateTime(ticket.createdAt ?? '')}</Text>
    {ticket.adminReply && (
      <View style={styles.reply}>
        <Text style={APP_TEXT.muted}>Phản hồi từ zuvo</Text>
        <Text numberOfLines={2} style={APP_TEXT.body}>
          {ticket.adminReply}
        </Text>
      </View>
    )}
  </Pressable>
);

const styles = StyleSheet.create({
  empty: { ...APP_TEXT.body, color: APP_UI.muted },
  ticket: { ...APP_SURFACE.softCard, padding: SPACING.md },
  head: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.sm },
  status: { ...APP_TEXT.muted, color: APP_UI.link, fontWeight: FONT_WEIGHT.medium },
  urgent: { color: COLORS.danger },
  subject: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium },
  reply: { ...APP_SURFACE.card, marginTop: SPACING.sm, padding: SPACING.sm },
});
