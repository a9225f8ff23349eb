import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { AppRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { formatDateTime } from '@/core/text/format';
import { DeliveryField } from '@/delivery/parts/DeliveryField';
import { deliveryStyles } from '@/delivery/parts/deliveryStyles';
import { formatRideCode } from '@/rides/record/rideCode';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { PRESSED } from '@/ui/theme/appTheme';
import { SUPPORT_DESCRIPTION_MAX } from '../support/supportForm';
import type { SupportTicket } from '../support/supportRecords';
import { DELIVERY_TOPICS, useDeliverySupport } from './useDeliverySupport';

/** Help with one parcel: the form for a new ticket, and the earlier tickets. */
export function DeliverySupportCenter({ deliveryId }: { deliveryId: string }) {
  const navigation = useNavigation<NavigationProp<AppRoutes>>();
  const isDriver = useAuthStore((state) => state.role) === 'driver';
  const { topic, description, problem, isSending, error, change, send, list } = useDeliverySupport(deliveryId);
  const details = isDriver ? 'DriverSupportTicketDetails' : 'RiderSupportTicketDetails';

  return (
    <KeyboardForm contentContainerStyle={deliveryStyles.content}>
      <View style={deliveryStyles.card}>
        <Text selectable role="heading" aria-level={1} style={deliveryStyles.title}>
          Hỗ trợ đơn {formatRideCode(deliveryId).slice(1)}
        </Text>
        {DELIVERY_TOPICS.map((choice) => {
          const isChosen = choice.category === topic.category;
          return (
            <Button
              key={choice.category}
              title={choice.subject}
              accessibilityLabel={isChosen ? `Đã chọn: ${choice.subject}` : choice.subject}
              variant={isChosen ? 'primary' : 'outline'}
              disabled={isSending}
              onPress={() => change({ topic: choice })}
            />
          );
        })}
        <DeliveryField
          label="Nội dung"
          value={description}
          onChangeText={(text) => change({ description: text })}
          multiline
          maxLength={SUPPORT_DESCRIPTION_MAX}
          editable={!isSending}
          validationError={problem}
        />
        <Button title="Gửi yêu cầu" loading={isSending} onPress={() => void send()} />
        {error ? (
          <AnnouncedText role="alert" style={deliveryStyles.error}>
            {error}
          </AnnouncedText>
        ) : null}
        {list.failed && (
          <Button
            title="Tải lại hỗ trợ"
            variant="outline"
            disabled={list.reading !== null}
            onPress={() => void list.refresh()}
          />
        )}
      </View>
      {list.items.map((ticket) => (
        <TicketCard
          key={ticket.id}
          ticket={ticket}
          onPress={() => navigation.navigate(details, { ticketId: ticket.id })}
        />
      ))}
      {list.hasMore && (
        <Button
          title="Xem yêu cầu cũ hơn"
          variant="outline"
          disabled={list.reading !== null}
          onPress={() => void list.loadMore()}
        />
      )}
    </KeyboardForm>
  );
}

const TicketCard = ({ ticket, onPress }: { ticket: SupportTicket; onPress: () => void }) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.ticket, pressed && PRESSED]}>
    <Text style={deliveryStyles.subtitle}>{ticket.subject}</Text>
    <Text style={deliveryStyles.body}>
      {formatRideCode(ticket.id)} · {formatDateTime(ticket.createdAt ?? '')}
    </Text>
    <Text style={deliveryStyles.link}>Xem trao đổi ›</Text>
  </Pressable>
);

const styles = StyleSheet.create({ ticket: { ...deliveryStyles.card, gap: 4 } });
