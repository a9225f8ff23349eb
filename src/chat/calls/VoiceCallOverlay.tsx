import { useEffect, useRef } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { type EdgeInsets, useSafeAreaInsets } from 'react-native-safe-area-context';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { useAuthStore } from '@/core/session/authStore';
import { appState } from '@/platform/appState';
import { pushStatusBar } from '@/platform/statusBar';
import { AnnouncedText, useAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { toggled } from '@/ui/controls/toggled';
import { COLORS, FONT_SIZE, RADIUS, SPACING } from '@/ui/theme/tokens';
import { useCallElapsed } from './useCallElapsed';
import { useRinging } from './useRinging';
import { isIncomingCall, type VoiceCall } from './voiceCall';
import { voiceCallManager } from './voiceCallManager';
import { useVoiceCallStore } from './voiceCallStore';

const { accept, end, mute, speaker } = voiceCallManager;

/** The phone's current call, above all other screens. */
export function VoiceCallOverlay() {
  const call = useVoiceCallStore((state) => state.call);
  const quietlyEndedId = useVoiceCallStore((state) => state.quietlyEndedId);
  useCallErrorPopup();
  useRinging();
  useAnnouncement(!call && quietlyEndedId ? 'Cuộc gọi đã kết thúc' : '', quietlyEndedId ?? '');
  if (!call) return null;
  return (
    <AppModal aria-label="Cuộc gọi" animationType="fade" onRequestClose={() => void end()}>
      <CallPage call={call} />
    </AppModal>
  );
}

function CallPage({ call }: { call: VoiceCall }) {
  const role = useAuthStore((state) => state.role);
  const insets = useSafeAreaInsets();
  const { width, height, fontScale = 1 } = useWindowDimensions();
  const isTurned = width > height;
  const isIncoming = isIncomingCall(call, role);
  const avatarSize = AVATAR_SIZE / Math.max(1, fontScale); // Leaves room for large text.
  useEffect(() => pushStatusBar('light'), []);

  return (
    // The page takes the keyboard focus. If a button had it, a user who is typing when a call comes would press that
    // button with the next space.
    <View tabIndex={-1} style={[styles.page, paddingOf(insets)]}>
      <ScrollView contentContainerStyle={[styles.peer, isTurned && styles.peerTurned]}>
        <View style={[styles.avatar, { width: avatarSize, height: avatarSize }]}>
          <AppIcon name="person" size={avatarSize * 0.46} color={COLORS.onPrimary} />
        </View>
        <View style={styles.texts}>
          <Text role="heading" maxFontSizeMultiplier={1.5} style={styles.name}>
            {role === 'driver' ? call.riderName : call.driverName}
          </Text>
          {call.status === 'ACTIVE' ? (
            <TalkTime call={call} />
          ) : (
            <AnnouncedText style={styles.status}>
              {call.status === 'CONNECTING' ? 'Đang kết nối…' : isIncoming ? 'Cuộc gọi đến' : 'Đang gọi…'}
            </AnnouncedText>
          )}
        </View>
      </ScrollView>
      <View style={[styles.controls, isTurned && styles.controlsTurned]}>
        {call.status === 'ACTIVE' && <SoundButtons />}
        <CallButton label={isIncoming ? 'Từ chối' : 'Kết thúc'} icon="call" look="end" onPress={end} />
        {isIncoming && <AcceptButton />}
      </View>
    </View>
  );
}

function TalkTime({ call }: { call: VoiceCall }) {
  const seconds = useCallElapsed(call);
  return (
    <Text role="timer" style={styles.status}>
      {`${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`}
    </Text>
  );
}

function SoundButtons() {
  const busy = useVoiceCallStore((state) => state.busy);
  const muted = useVoiceCallStore((state) => state.muted);
  const isLoud = useVoiceCallStore((state) => state.speaker);
  return (
    <>
      <CallButton
        label={muted ? 'Bật mic' : 'Tắt mic'}
        icon={muted ? 'mic-off' : 'mic'}
        look={muted ? 'highlighted' : 'plain'}
        disabled={busy}
        onPress={mute}
      />
      <CallButton
        label="Loa ngoài"
        icon="volume-high"
        look={isLoud ? 'highlighted' : 'plain'}
        pressed={isLoud}
        disabled={busy}
        onPress={speaker}
      />
    </>
  );
}

function AcceptButton() {
  const busy = useVoiceCallStore((state) => state.busy);
  return <CallButton label="Nhận cuộc gọi" icon="call" look="highlighted" disabled={busy} onPress={accept} />;
}

interface CallButtonProps {
  label: string;
  icon: IconName;
  look: keyof typeof LOOKS;
  /** For buttons that can stay pressed. */
  pressed?: boolean;
  disabled?: boolean;
  onPress: () => Promise<void>;
}

function CallButton({ label, icon, look, pressed, disabled = false, onPress }: CallButtonProps) {
  const { backgroundColor, color } = LOOKS[look];
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      {...toggled(pressed)}
      disabled={disabled}
      onPress={() => void onPress()}
      style={({ pressed: held }) => [styles.button, disabled && styles.faded, held && styles.held]}
    >
      <View style={[styles.circle, { backgroundColor }, look === 'end' && styles.hungUp]}>
        <AppIcon name={icon} size={26} color={color} />
      </View>
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  );
}

/** Shows each error of the current call once. An alert that is still queued is dropped if its error is gone by then. */
function useCallErrorPopup(): void {
  const callId = useVoiceCallStore((state) => state.call?.id);
  const error = useVoiceCallStore((state) => state.error);
  const token = useAuthStore((state) => state.token);
  const active = useAppActive();
  const toldError = useRef<string>(null);

  useEffect(() => {
    if (!callId || !error) toldError.current = null;
    if (!callId || !error || !token || !active || toldError.current) return;
    let isWithdrawn = false;
    const mayShow = () => {
      if (isWithdrawn || appState() !== 'active') return false;
      toldError.current = error;
      return true;
    };
    void showQueuedAlert('Chưa hoàn tất cuộc gọi', error, { buttons: [{ text: 'Đóng' }], isCurrent: mayShow });
    return () => {
      isWithdrawn = true;
    };
  }, [callId, error, token, active]);
}

const paddingOf = ({ top, right, bottom, left }: EdgeInsets) => ({
  paddingTop: top,
  paddingRight: right,
  paddingBottom: bottom,
  paddingLeft: left,
});

const AVATAR_SIZE = 112;

const LOOKS = {
  plain: { backgroundColor: 'rgba(255,255,255,0.18)', color: COLORS.onPrimary },
  highlighted: { backgroundColor: COLORS.onPrimary, color: COLORS.brandNavy },
  end: { backgroundColor: COLORS.danger, color: COLORS.onPrimary },
};

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.brandNavy },
  peer: { paddingTop: SPACING.huge, paddingHorizontal: SPACING.xxl, alignItems: 'center', gap: SPACING.xxl },
  peerTurned: { flexGrow: 1, flexDirection: 'row', justifyContent: 'center', paddingTop: SPACING.sm },
  texts: { flexShrink: 1, gap: SPACING.sm },
  avatar: {
    borderRadius: RADIUS.pill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  name: { fontSize: FONT_SIZE.display, fontWeight: '600', textAlign: 'center', color: COLORS.onPrimary },
  status: {
    fontSize: FONT_SIZE.title,
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
    color: COLORS.onPrimaryMuted,
  },
  // The buttons wrap: two above one, or all three in a row if the phone is turned.
  controls: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: SPACING.xxxl,
    paddingVertical: SPACING.xxxl,
    paddingHorizontal: SPACING.xxl,
  },
  controlsTurned: { paddingVertical: SPACING.sm },
  button: { width: 112, paddingVertical: SPACING.sm, alignItems: 'center', gap: SPACING.sm, borderRadius: RADIUS.card },
  circle: { width: 64, height: 64, borderRadius: 32, alignItems: 'center', justifyContent: 'center' },
  hungUp: { transform: [{ rotate: '135deg' }] },
  faded: { opacity: 0.5 },
  held: { opacity: 0.7 },
  label: { fontSize: FONT_SIZE.body, textAlign: 'center', color: COLORS.onPrimary },
});
