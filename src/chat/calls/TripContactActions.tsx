import { useState } from 'react';
import {
  ActivityIndicator,
  Pressable,
  type PressableProps,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { extractApiError, isApiConnectionError } from '@/core/api/apiErrors';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { showAlert } from '@/platform/alert';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { COLORS, FONT_SIZE, RADIUS, SPACING } from '@/ui/theme/tokens';
import { chatService } from '../conversations/chatService';
import { useTripContactUnread } from '../conversations/useTripContactUnread';
import { voiceCallManager } from './voiceCallManager';
import { useVoiceCallStore } from './voiceCallStore';

interface TripContactActionsProps {
  rideId: string;
  /** The other party as the screen reader names them: "tài xế", or their name. */
  peerLabel: string;
  /** Offered to the phone's own dialler if calls in the app keep failing. */
  peerPhone: string | null;
  /** Shows the conversation. Called once the server has opened it, or at once if the phone knows it already. */
  onOpenChat: () => void;
  onDetailsPress?: () => void;
  /** Leaves out the margin above. */
  compact?: boolean;
  /** Draws a line above the buttons. */
  labeled?: boolean;
  /** With less space around that line. */
  dense?: boolean;
  /** The taller, white buttons of the newer trip pages. */
  presentation?: 'rider' | 'modern';
}

/** Buttons to write to or call the other party of a ride, with the numbers of unread messages and missed calls. */
export function TripContactActions({
  rideId,
  peerLabel,
  peerPhone,
  onOpenChat,
  onDetailsPress,
  compact = false,
  labeled = false,
  dense = false,
  presentation,
}: TripContactActionsProps) {
  const unread = useTripContactUnread(rideId);
  const cannotCall = useVoiceCallStore(({ busy, call }) => busy || call !== null);
  const [calling, setCalling] = useState(false);
  const opening = useScreenAction(rideId, { networkAware: true });
  const modern = presentation !== undefined;

  const openChat = () =>
    opening.run(async ({ signal, isCurrent }) => {
      // A conversation that the phone knows is opened at once, even without a connection: its screen reads it again.
      if (!chatService.lastKnownThreadOfRide(rideId)) {
        try {
          await chatService.openForRide(rideId, signal);
        } catch (error) {
          if (isApiConnectionError(error)) throw error; // the action explains it
          const text = extractApiError(error, 'Thử lại sau.');
          if (isCurrent()) showAlert('Không mở chat', text, { buttons: [{ text: 'Đóng' }] });
          return;
        }
      }
      if (isCurrent()) onOpenChat();
    });

  const call = async () => {
    setCalling(true);
    await voiceCallManager.startForRide(rideId, peerPhone);
    setCalling(false);
  };

  return (
    <View
      style={[
        styles.row,
        modern ? styles.modernRow : !compact && styles.apart,
        !modern && labeled && styles.labeled,
        !modern && dense && styles.dense,
      ]}
    >
      <ContactButton
        label="Nhắn tin"
        spokenLabel={`Nhắn tin cho ${peerLabel}`}
        icon="chatbubble-outline"
        count={unread.messages}
        counted="tin chưa đọc"
        modern={modern}
        busy={opening.busy}
        onPress={openChat}
      />
      <ContactButton
        label="Gọi qua app"
        spokenLabel={`Gọi qua app cho ${peerLabel}`}
        icon="call-outline"
        count={unread.calls}
        counted="cuộc gọi nhỡ"
        modern={modern}
        busy={calling}
        disabled={cannotCall}
        onPress={call}
      />
      {onDetailsPress && <TripDetailsButton onPress={onDetailsPress} />}
    </View>
  );
}

interface ContactButtonProps extends Pick<PressableProps, 'onPress' | 'disabled'> {
  label: string;
  spokenLabel: string;
  icon: IconName;
  count: number;
  /** What `count` stands for. Screen readers say both. */
  counted: string;
  modern: boolean;
  /** The action of the last press is still running. */
  busy: boolean;
}

function ContactButton({
  label,
  spokenLabel,
  icon,
  count,
  counted,
  modern,
  busy,
  disabled = busy,
  onPress,
}: ContactButtonProps) {
  const { fontScale = 1 } = useWindowDimensions();
  return (
    <Pressable
      role="button"
      aria-label={spokenLabel}
      aria-valuetext={count > 0 ? `${count} ${counted}` : ''} // Without a text, Android would keep the last one.
      aria-disabled={Boolean(disabled)}
      aria-busy={busy}
      disabled={disabled}
      hitSlop={6}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { flexBasis: fontScale > 1 ? 115 * fontScale : 100 }, // With large text, each button takes a row of its own.
        modern && styles.modernButton,
        pressed && styles.pressed,
        disabled && !busy && styles.disabled,
      ]}
    >
      <View>
        {busy ? (
          <ActivityIndicator size={20} color={COLORS.primary} />
        ) : (
          <AppIcon name={icon} size={20} color={COLORS.primary} />
        )}
        {count > 0 && (
          <View style={styles.badge}>
            <Text maxFontSizeMultiplier={1.2} style={styles.count}>
              {count > 99 ? '99+' : count}
            </Text>
          </View>
        )}
      </View>
      <Text numberOfLines={1} style={styles.label}>
        {label}
      </Text>
    </Pressable>
  );
}

const ROW: ViewStyle = { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm };

const styles = StyleSheet.create({
  row: ROW,
  modernRow: { gap: 10 },
  apart: { marginTop: 10 },
  labeled: {
    marginTop: 10,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  dense: { marginTop: 4, paddingTop: 7 },
  button: {
    flexGrow: 1,
    flexShrink: 1,
    minHeight: 40,
    paddingHorizontal: SPACING.sm,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.control,
  },
  modernButton: {
    minHeight: 44,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.background,
  },
  pressed: { backgroundColor: COLORS.controlPressed },
  disabled: { opacity: 0.5 },
  label: { flexShrink: 1, fontSize: FONT_SIZE.body, fontWeight: '500', color: COLORS.text },
  badge: {
    position: 'absolute',
    top: -8,
    right: -7, // The badge grows to the left, over the icon, and never covers the label.
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.danger,
  },
  count: { fontSize: FONT_SIZE.micro, lineHeight: 14, fontWeight: '700', color: COLORS.onPrimary },
});
