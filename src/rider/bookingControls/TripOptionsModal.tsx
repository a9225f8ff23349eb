/*
 * Shows a sheet in which the rider edits one note. The text lives in the form's own entry, which
 * starts from `initialNote`; typing changes only that entry. The caller hears of it through
 * `onApply`, with the note trimmed, and cancelling calls just `onClose`.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { useModalEntry } from '@/ui/controls/modalEntries';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { SPACING } from '@/ui/theme/tokens';
import { ControlSheet } from './ControlSheet';

/**
 * Counted in whole code points, because the text is spread into an array before it is cut: an
 * emoji made of two UTF-16 units is kept or dropped as one, not split. The cut comes before the
 * trim, so a leading blank uses up one of the 200.
 */
const LONGEST_NOTE = 200;

interface TripOptionsModalProps {
  visible: boolean;
  initialNote: string;
  /** Gets the note without blanks around it. */
  onApply(note: string): void;
  onClose(): void;
}

/** The rider's note for the driver. */
export function TripOptionsModal({ visible, onClose, ...note }: TripOptionsModalProps) {
  return (
    <ControlSheet visible={visible} label="Lựa chọn chuyến" onClose={onClose}>
      <NoteForm {...note} onClose={onClose} />
    </ControlSheet>
  );
}

function NoteForm({ initialNote, onApply, onClose }: Omit<TripOptionsModalProps, 'visible'>) {
  const [note, setNote] = useModalEntry('note', () => initialNote);
  return (
    <ScrollView bounces={false} keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
      <AccountEditTextField
        multiline
        label="Ghi chú cho tài xế"
        value={note}
        maxLength={LONGEST_NOTE}
        onChangeText={(text) => setNote([...text].slice(0, LONGEST_NOTE).join(''))}
      />
      <View style={styles.buttons}>
        <Button modern variant="neutral" title="Hủy" onPress={onClose} style={styles.button} />
        <Button modern title="Áp dụng" onPress={() => onApply(note.trim())} style={styles.button} />
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { gap: SPACING.lg },
  buttons: { flexDirection: 'row', gap: SPACING.md },
  button: { flex: 1 },
});
