/*
 * Draws one entry of a conversation as a bubble: a photo, a shared position or a line of text,
 * with its time below. The message and the reader's role decide the side, the colours and the
 * spoken labels; the token is needed only for the address of a photo. A photo or a position
 * replaces the text, and a message that yields neither falls back to its body. The one piece of
 * state is whether a photo failed to load; opening a photo and calling back are left to the
 * parent.
 */
import { memo, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { formatClock } from '@/core/text/format';
import { openUrl } from '@/platform/links';
import { RemoteImage } from '@/platform/RemoteImage';
import { AppIcon } from '@/ui/controls/AppIcon';
import { type ImageSource, privateImageSource } from '@/ui/images/mediaSources';
import { APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { chatCallHistory } from '../conversations/callLines';
import type { ChatMessage } from '../conversations/chatRecords';
import { spoken } from './spokenMessages';

interface Props {
  message: ChatMessage;
  /** The reader's role. */
  role: UserRole;
  /** Called by the button on a missed call. */
  onCallBack?: () => void;
  /**
   * Dims and blocks the call button without removing it. Whether the button is there at all
   * depends on a missed call and on `onCallBack`.
   */
  callDisabled: boolean;
  /**
   * While this is null, a photo message shows its body as text instead.
   */
  token: string | null;
  /**
   * Gets the same address from which the small picture is loaded. Without this callback, a tap
   * only clears a failed load.
   */
  onImagePress?: (address: string) => void;
}

/** One message, photo, place or call, on the side of its sender. */
export const ChatMessageBubble = memo(function ChatMessageBubble({ message, role, token, ...actions }: Props) {
  const call = chatCallHistory(message, role);
  // The side of a call comes from the call record, because the message itself may name neither
  // person: a missed call can be stored with the sender `SYSTEM`, which would put it on the left
  // for both readers.
  const isOwn = (call ?? message).senderRole === (role === 'driver' ? 'DRIVER' : 'RIDER');
  const photo = photoOf(message, token);
  // A `LOCATION` message without an attachment leaves this undefined, so its body is shown as
  // text.
  const place = message.kind === 'LOCATION' ? message.attachment : undefined;
  const text = call?.body ?? message.body;
  const time = formatClock(message.createdAt);

  return (
    <View style={[styles.bubble, isOwn ? styles.own : styles.others]}>
      {photo && <Photo source={photo} onPress={actions.onImagePress} />}
      {place && <SharedPlace place={place} isOwn={isOwn} />}
      {!photo && !place && (
        <View style={styles.line}>
          <Text aria-label={spoken(text, message, role)} style={[styles.text, isOwn && styles.ownText]}>
            {text}
          </Text>
          {call?.missed && actions.onCallBack && (
            <CallBackButton role={role} disabled={actions.callDisabled} onPress={actions.onCallBack} />
          )}
        </View>
      )}
      <Text
        aria-label={photo || place ? spoken(time, message, role) : undefined}
        style={[styles.time, isOwn && styles.ownTime]}
      >
        {time}
      </Text>
    </View>
  );
});

/**
 * Exactly 36 characters, each a hex digit or a hyphen. A slash, a dot or a question mark in an id
 * therefore cannot change the path that `photoOf` builds. A short id such as `m1` does not match
 * either.
 */
const UUID_FORM = /^[0-9a-f-]{36}$/i;

/**
 * Where the message's photo can be loaded. Null if the message has none, its ids are invalid, or nobody is signed in.
 */
function photoOf({ kind, id, conversationId }: ChatMessage, token: string | null): ImageSource | null {
  if (kind !== 'IMAGE' || !token || !UUID_FORM.test(id) || !UUID_FORM.test(conversationId)) return null;
  return privateImageSource(token, `/chat/conversations/${conversationId}/messages/${id}/image`);
}

/** A tap opens the photo. If it could not be loaded, the tap also loads it again. */
function Photo({ source, onPress }: { source: ImageSource; onPress?: (address: string) => void }) {
  const [failed, setFailed] = useState(false);
  const open = () => {
    // Taking back the failure mounts a new `RemoteImage` in place of the notice, and this starts
    // the load again. If it fails too, `onError` brings the notice back.
    setFailed(false);
    onPress?.(source.uri);
  };
  return (
    <Pressable
      role="button"
      aria-label="Xem ảnh trong hội thoại"
      onPress={open}
      style={({ pressed }) => [styles.photo, pressed && PRESSED]}
    >
      {failed ? (
        <View style={[styles.picture, styles.missing]}>
          <AppIcon name="image-outline" size={28} color={COLORS.muted} />
          <Text style={styles.missingText}>Chưa tải được ảnh. Chạm để thử lại.</Text>
        </View>
      ) : (
        <RemoteImage
          {...source}
          resizeMode="cover"
          resizeMethod="resize"
          style={styles.picture}
          onError={() => setFailed(true)}
        />
      )}
    </Pressable>
  );
}

/**
 * The text is rounded to six decimals, so 10.77 is shown as 10.770000, while the link carries the
 * numbers as they came.
 */
function SharedPlace({ place, isOwn }: { place: { latitude: number; longitude: number }; isOwn: boolean }) {
  const { latitude, longitude } = place;
  // If no app can open the link, the tap has no effect. Without the `catch` the failure would be
  // an unhandled rejection.
  const open = () =>
    openUrl(`https://www.google.com/maps/search/?api=1&query=${latitude},${longitude}`).catch(() => {});
  return (
    <Pressable
      role="link"
      aria-label="Mở vị trí đã chia sẻ trên bản đồ"
      onPress={open}
      style={({ pressed }) => [styles.place, pressed && PRESSED]}
    >
      <AppIcon name="location" size={22} color={isOwn ? COLORS.onPrimary : COLORS.primary} />
      <View style={styles.placeTexts}>
        <Text style={[styles.text, isOwn && styles.ownText]}>{`${latitude.toFixed(6)}, ${longitude.toFixed(6)}`}</Text>
        <Text style={[styles.link, isOwn && styles.ownText]}>Mở bản đồ</Text>
      </View>
    </Pressable>
  );
}

/**
 * The label names the other side, so a driver reads that the passenger will be called. The button
 * is 36 wide and high, and `hitSlop` adds 4 on each edge, which makes a touch area of 44.
 */
function CallBackButton({ role, disabled, onPress }: { role: UserRole; disabled: boolean; onPress: () => void }) {
  return (
    <Pressable
      role="button"
      aria-label={role === 'driver' ? 'Gọi lại khách' : 'Gọi lại tài xế'}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [styles.callBack, pressed && PRESSED, disabled && styles.dimmed]}
    >
      <AppIcon name="call" size={18} color={COLORS.onPrimary} />
    </Pressable>
  );
}

/**
 * In the style arrays above a later entry wins and `false` is skipped, so the `own…` styles must
 * come after the common ones.
 */
const styles = StyleSheet.create({
  bubble: {
    maxWidth: '78%',
    gap: 2,
    marginTop: SPACING.sm,
    paddingVertical: SPACING.sm,
    paddingHorizontal: SPACING.md,
    borderRadius: 18,
    borderWidth: 1,
  },
  own: {
    alignSelf: 'flex-end',
    borderBottomRightRadius: 6,
    borderColor: COLORS.primary,
    backgroundColor: COLORS.primary,
  },
  others: {
    alignSelf: 'flex-start',
    borderBottomLeftRadius: 6,
    borderColor: COLORS.border,
    backgroundColor: COLORS.background,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  // Browsers keep a flex item at least as wide as its longest word.
  text: { ...APP_TEXT.body, flexShrink: 1, minWidth: 0 },
  ownText: { color: COLORS.onPrimary },
  time: { fontSize: 11, lineHeight: 15, textAlign: 'right', color: COLORS.muted },
  ownTime: { color: 'rgba(255,255,255,0.85)' },
  photo: { width: 200, height: 160, marginTop: 2, marginHorizontal: -4 },
  picture: { width: '100%', height: '100%', borderRadius: 12, backgroundColor: COLORS.control },
  missing: { alignItems: 'center', justifyContent: 'center', gap: SPACING.xs, padding: SPACING.sm },
  missingText: { ...APP_TEXT.muted, textAlign: 'center' },
  place: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  placeTexts: { flexShrink: 1 },
  link: { ...APP_TEXT.body, fontWeight: '600', color: COLORS.primary },
  callBack: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.success,
  },
  dimmed: { opacity: 0.45 },
});
