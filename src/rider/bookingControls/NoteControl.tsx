/*
 * Opens the trip options from a small button and writes the rider's note to the booking draft. The
 * dialog starts from the stored note and hands the changed text to apply, which stores it and
 * closes the dialog. While the booking action is blocked, neither opening nor applying has an
 * effect.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS, RADIUS } from '@/ui/theme/tokens';
import type { BookingAction } from '../booking/useBookingAction';
import { TripOptionsModal } from './TripOptionsModal';

interface NoteControlProps {
  action: BookingAction;
}

/** The rider's note for the driver. */
export function NoteControl({ action }: NoteControlProps) {
  const [isOpen, setOpen] = useState(false);
  const note = useBookingStore((draft) => draft.riderNote);

  // Asks isBlocked at the moment of the press, because busy is only as fresh as the last render.
  // If blocked, it returns before closing, so the dialog stays open and the note can be applied
  // later.
  const apply = (changed: string) => {
    if (action.isBlocked()) return;
    useBookingStore.getState().setRiderNote(changed);
    setOpen(false);
  };

  // The dot tells that there is a note. Text made of spaces alone trims to nothing and shows no
  // dot.
  return (
    <>
      <Pressable
        role="button"
        aria-label="Lựa chọn chuyến"
        aria-disabled={action.busy}
        disabled={action.busy}
        onPress={() => !action.isBlocked() && setOpen(true)}
        style={({ pressed }) => [styles.button, pressed && styles.pressed, action.busy && styles.disabled]}
      >
        <AppIcon name="ellipsis-vertical" size={20} color={COLORS.text} />
        {note.trim() !== '' && <View style={styles.dot} />}
      </Pressable>
      <TripOptionsModal visible={isOpen} initialNote={note} onApply={apply} onClose={() => setOpen(false)} />
    </>
  );
}

const styles = StyleSheet.create({
  button: {
    width: 44,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.surface,
  },
  pressed: { backgroundColor: COLORS.controlPressed },
  disabled: { opacity: 0.5 },
  dot: {
    position: 'absolute',
    top: 8,
    right: 8,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: COLORS.primary,
  },
});
