import { StyleSheet } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { RideTicketList } from './RideTicketList';
import { TicketForm } from './TicketForm';
import { useRideTickets } from './useRideTickets';
import { useTicketForm } from './useTicketForm';

/** Help with one ride: the form for a new ticket, and the earlier tickets. */
export function TripSupportCenterScreen({ rideId }: { rideId: string }) {
  const role = useAuthStore((state) => state.role);
  const tickets = useRideTickets(rideId);
  const form = useTicketForm(rideId, role, tickets.add);

  return (
    <KeyboardForm
      contentContainerStyle={styles.content}
      refreshControl={<PullToRefresh refreshing={tickets.reading === 'refresh'} onRefresh={tickets.refresh} />}
    >
      <TicketForm rideId={rideId} role={role} form={form} />
      <RideTicketList tickets={tickets} role={role} />
    </KeyboardForm>
  );
}

const styles = StyleSheet.create({ content: { ...FORM_CONTENT_STYLE, gap: SPACING.lg } });
