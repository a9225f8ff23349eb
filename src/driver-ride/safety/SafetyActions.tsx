/*
 * Draws two buttons over the map of a ride, one for recording its sound and one for calling help.
 * The state of the recording lives in the shared `tripAudioStore`: `RecordButton` chooses its look
 * from the phase, `RecordedTime` follows the duration, and `useRecordButton` supplies the actions.
 * `SosButton` does not read that store and keeps only a busy flag of its own, so a disabled record
 * button does not disable it. Both are drawn by `SafetyButton`.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SOS_ID } from '@/platform/sosId';
import { useChangeAnnouncement } from '@/ui/controls/AnnouncedText';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { HEADER_MAX_TEXT_SCALE } from '@/ui/headers/headerAppearance';
import { PRESSED } from '@/ui/theme/appTheme';
import { COLORS, FONT_SIZE, SHADOW, SPACING } from '@/ui/theme/tokens';
import { offerHelp, secureEvidence } from './emergency';
import { canRecordTripAudio, formatRecordingDuration } from './tripAudioRules';
import { isRecorderBusy, useTripAudioStore } from './tripAudioStore';
import { type RecordedRide, useRecordButton } from './useRecordButton';

/**
 * Changing either number also moves the exported bottom edge, now 8 + 42 = 50.
 */
const TOP = 8;
const HEIGHT = 42;
/** How far the buttons reach below the top of the safe area. */
export const SAFETY_ACTIONS_BOTTOM = TOP + HEIGHT;

/** For a ride under way, in the upper right corner of its map: the user records its sound, or calls for help. */
export function SafetyActions(ride: RecordedRide) {
  const insets = useSafeAreaInsets();
  return (
    <View pointerEvents="box-none" style={[styles.row, { top: insets.top + TOP, right: insets.right + 12 }]}>
      <RecordButton {...ride} />
      <SosButton rideId={ride.rideId} />
    </View>
  );
}

function RecordButton(ride: RecordedRide) {
  const { start, stop } = useRecordButton(ride);
  // A recording of another ride counts as idle here, so its time and its stop button do not appear
  // on this ride.
  const phase = useTripAudioStore((state) => (state.rideId === ride.rideId ? state.phase : 'idle'));
  const isBusy = useTripAudioStore(isRecorderBusy);
  const disabled = isBusy || !canRecordTripAudio(ride.status);
  useChangeAnnouncement(phase === 'recording' ? 'Đang ghi âm' : '');

  // While stopping, the button keeps its stop look instead of already offering a new recording.
  if (phase === 'recording' || phase === 'stopping') {
    return (
      <SafetyButton
        icon="stop"
        label={<RecordedTime />}
        spokenLabel="Dừng ghi âm chuyến đi"
        danger
        disabled={disabled}
        onPress={stop}
      />
    );
  }
  return (
    <SafetyButton
      icon="mic"
      label={phase === 'starting' ? 'Đang bật…' : 'Ghi âm'}
      spokenLabel="Bật ghi âm chuyến đi"
      disabled={disabled}
      onPress={start}
    />
  );
}

/** A component of its own, because it is drawn again every second. */
function RecordedTime() {
  // The selector returns the finished text, so this component is drawn again only when the visible
  // time changes, and `RecordButton` is left alone.
  const time = useTripAudioStore(({ durationMs }) => formatRecordingDuration(durationMs));
  return `REC ${time}`;
}

/** Must work even if everything else fails. */
function SosButton({ rideId }: { rideId: string }) {
  const [isSecuring, setSecuring] = useState(false);
  const callForHelp = async () => {
    // Further presses are dropped here, because `busy` changes only the look and `aria-busy` and
    // leaves the button enabled.
    if (isSecuring) return;
    setSecuring(true);
    const evidence = await secureEvidence(rideId);
    // Cleared before `offerHelp`, so the button can be used again while help is still being
    // offered.
    setSecuring(false);
    await offerHelp(evidence);
  };
  return (
    <SafetyButton
      id={SOS_ID}
      icon="warning"
      label="SOS"
      spokenLabel="SOS gọi khẩn cấp"
      danger
      busy={isSecuring}
      onPress={callForHelp}
    />
  );
}

interface SafetyButtonProps {
  id?: string;
  icon: IconName;
  label: ReactNode;
  /**
   * Replaces the visible label for screen readers, since that label may be a running time.
   */
  spokenLabel: string;
  danger?: boolean;
  disabled?: boolean;
  busy?: boolean;
  onPress: () => void;
}

function SafetyButton({ id, icon, label, spokenLabel, danger, disabled = false, busy, onPress }: SafetyButtonProps) {
  const color = danger ? COLORS.danger : COLORS.textStrong;
  return (
    <Pressable
      id={id}
      role="button"
      aria-label={spokenLabel}
      aria-disabled={disabled}
      aria-busy={busy}
      disabled={disabled}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [styles.button, (pressed || busy || disabled) && PRESSED]}
    >
      <AppIcon name={icon} size={18} color={color} />
      <Text maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={[styles.label, { color }]}>
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { position: 'absolute', flexDirection: 'row', gap: SPACING.sm },
  button: {
    ...SHADOW.card,
    pointerEvents: 'box-only', // touches belong to the button, not to its label
    minHeight: HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: SPACING.md,
    borderRadius: 21,
    backgroundColor: COLORS.background,
  },
  label: { fontSize: FONT_SIZE.body, fontWeight: '600', fontVariant: ['tabular-nums'] },
});
