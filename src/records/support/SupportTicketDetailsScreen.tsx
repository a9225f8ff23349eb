import { type RouteProp, useRoute } from '@react-navigation/native';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { isRouteThere, rootNavigationRef } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { formatRideCode } from '@/rides/record/rideCode';
import { rideRouteText } from '@/rides/record/rideStops';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE, SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { SupportTicket } from './supportRecords';
import { TicketConversation } from './TicketConversation';
import { CloseTicket, ConfirmResult, RateHelp } from './TicketOutcome';
import { TicketReply } from './TicketReply';
import { ticketSteps } from './ticketSteps';
import { ticketStyles } from './ticketStyles';
import { useSupportTicket } from './useSupportTicket';

type TicketRoute = RouteProp<AppRoutes, 'RiderSupportTicketDetails' | 'DriverSupportTicketDetails'>;

/** One ticket: its conversation with the support team, and what the user can do now. */
export function SupportTicketDetailsScreen() {
  const { ticket, loading, busy, error, refresh, run } = useSupportTicket(useRoute<TicketRoute>().params.ticketId);
  const reload = <Button variant="outline" title="Tải lại" disabled={loading || busy} onPress={() => void refresh()} />;
  if (!ticket) {
    return <View style={styles.alone}>{loading ? <ActivityIndicator color={COLORS.primary} /> : reload}</View>;
  }

  const { canReply, canConfirm, canRate, canClose } = ticketSteps(ticket.status);
  const step = { ticket, busy, run };
  return (
    <KeyboardForm contentContainerStyle={styles.content}>
      {error !== null && <View style={ticketStyles.card}>{reload}</View>}
      <TicketHead ticket={ticket} />
      <ParcelLink ticket={ticket} busy={busy} />
      <TicketConversation messages={ticket.messages ?? []} />
      {canReply && <TicketReply {...step} />}
      {canConfirm && <ConfirmResult {...step} />}
      {canRate && <RateHelp {...step} />}
      {canClose && <CloseTicket {...step} />}
    </KeyboardForm>
  );
}

function TicketHead({ ticket }: { ticket: SupportTicket }) {
  const { id, status, subject, rideId, ride } = ticket;
  const { label } = ticketSteps(status);
  return (
    <View style={ticketStyles.card}>
      <View style={styles.codeAndStatus}>
        <Text style={ticketStyles.code}>{formatRideCode(id)}</Text>
        {label && <AnnouncedText style={styles.status}>{label}</AnnouncedText>}
      </View>
      <Text role="heading" aria-level={1} style={styles.subject}>
        {subject}
      </Text>
      {rideId && <Text style={APP_TEXT.muted}>Mã chuyến: {formatRideCode(rideId)}</Text>}
      {ride && <Text style={APP_TEXT.muted}>{rideRouteText(ride)}</Text>}
    </View>
  );
}

/** Parcels exist in some builds only. */
function ParcelLink({ ticket: { deliveryId }, busy }: { ticket: SupportTicket; busy: boolean }) {
  const name = useAuthStore((state) => state.role) === 'driver' ? 'DriverDelivery' : 'RiderDelivery';
  if (!deliveryId || !isDeliveryTestApp() || !isRouteThere({ name })) return null;
  return (
    <View style={ticketStyles.card}>
      <Text style={APP_TEXT.body}>Đơn giao hàng: {formatRideCode(deliveryId).slice(1)}</Text>
      <Button
        variant="text"
        title="Mở đơn giao hàng ›"
        accessibilityLabel="Mở đơn giao hàng"
        disabled={busy}
        onPress={() => rootNavigationRef.navigate(name, { deliveryId })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  alone: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: SCREEN_GUTTER },
  content: { ...FORM_CONTENT_STYLE, gap: SPACING.lg },
  codeAndStatus: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.sm },
  status: { ...APP_TEXT.muted, color: APP_UI.link, fontWeight: FONT_WEIGHT.medium },
  subject: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26 },
});
