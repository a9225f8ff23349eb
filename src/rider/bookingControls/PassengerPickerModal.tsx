/*
 * Lets the rider set the number of people and enter the companions' names and birth years, and
 * reports both through onApply. The form works on its own drafts, so the booking stays as it was
 * until the rider confirms. Count and drafts are tied by one rule: the first count - 1 drafts are
 * shown, checked and handed over. Faulty birth years are marked at confirming, and any later
 * change takes the marks away.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useKeyboardHeight } from '@/platform/keyboard';
import type { Companion } from '@/rides/record/bookingTypes';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { useModalEntry } from '@/ui/controls/modalEntries';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { ControlSheet, SheetTitle } from './ControlSheet';
import { companionOf, hasSoundBirthYear, type PassengerDraft, passengerDrafts, withRoomFor } from './passengerForm';

interface PassengerPickerModalProps {
  visible: boolean;
  /** How many people the vehicle takes, the rider included. */
  maxPassengers: number;
  /**
   * Includes the rider: 3 people mean 2 companions.
   */
  passengerCount: number;
  companions: Companion[];
  /**
   * Called after the birth years have passed the check. The caller also has to close the sheet.
   */
  onApply(count: number, companions: Companion[]): void;
  onClose(): void;
}

/** How many people ride, and who they are. */
export function PassengerPickerModal({ visible, onClose, ...passengers }: PassengerPickerModalProps) {
  return (
    <ControlSheet visible={visible} label="Số người" onClose={onClose}>
      <PassengerForm {...passengers} onClose={onClose} />
    </ControlSheet>
  );
}

function PassengerForm({
  maxPassengers,
  passengerCount,
  companions,
  onApply,
  onClose,
}: Omit<PassengerPickerModalProps, 'visible'>) {
  // Makes a whole number of at least 1, as the rider always needs a place: 4.7 becomes 4, and 0
  // becomes 1.
  const limit = Math.max(1, Math.trunc(maxPassengers));
  // The starting count is not cut to the limit. If 6 people are booked and the car takes 4, the
  // form opens with 6, shows the error and blocks the confirm button until the rider has gone down
  // to 4.
  const [count, setCount] = useModalEntry('count', () => Math.max(1, Math.trunc(passengerCount)));
  // Uses the count from the line above, so the order of the two matters.
  const [drafts, setDrafts] = useModalEntry('companions', () => passengerDrafts(count, companions));
  // Read once, so that marking and confirming judge a birth year by the same current year.
  const [thisYear] = useState(() => new Date().getFullYear());
  const [isChecked, setChecked] = useState(false);
  // With 390 available and a keyboard of 200, 190 are left, which is below 320, so title and
  // buttons move into the scrolling list.
  const isLow = useResponsiveLayout().availableHeight - useKeyboardHeight() < LEAST_HEIGHT;

  // The rider has no draft, hence count - 1. For a rider alone this is an empty list.
  const shown = drafts.slice(0, count - 1);
  // Stays false until a confirm press has failed, so a half-typed year is not marked.
  const isFaulty = (draft: PassengerDraft) => isChecked && !hasSoundBirthYear(companionOf(draft), thisYear);
  const isTooMany = count > limit;

  // Passes on the full drafts and not just the shown ones, so that entries beyond the count are
  // not cut off here. The lower bound is kept here; the upper one rests on the plus button being
  // disabled at the limit.
  const changeCount = (wanted: number) => {
    const next = Math.max(1, wanted);
    setCount(next);
    setDrafts(withRoomFor(next, drafts));
    setChecked(false);
  };
  // The position comes from the shown list but is also right for the full one, because the shown
  // part starts at index 0. The changed draft is copied, not altered in place.
  const updateDraft = (position: number, change: Partial<PassengerDraft>) => {
    setDrafts(drafts.map((draft, index) => (index === position ? { ...draft, ...change } : draft)));
    setChecked(false);
  };
  // Checks and hands over the shown companions alone. For a rider without companions the list is
  // empty, every() gives true and the count goes out at once.
  const apply = () => {
    const others = shown.map(companionOf);
    if (others.every((companion) => hasSoundBirthYear(companion, thisYear))) onApply(count, others);
    else setChecked(true);
  };

  // Too many people goes before a faulty year. If neither applies, the value is false, which
  // renders nothing.
  const error = isTooMany ? `Xe tối đa ${limit} người.` : shown.some(isFaulty) && 'Năm sinh không hợp lệ.';
  // The title and the steps are each built once and then placed inside or outside the list,
  // depending on isLow.
  const title = <SheetTitle title="Số người" onClose={onClose} />;
  const steps = (
    <View style={styles.steps}>
      {error && (
        <AnnouncedText role="alert" style={styles.error}>
          {error}
        </AnnouncedText>
      )}
      {/* Below everything that changes with the count: the sheet grows upwards, so the buttons stay under the finger. */}
      <View style={styles.counter}>
        <CountButton
          icon="remove"
          label="Giảm số hành khách"
          disabled={count <= 1}
          onPress={() => changeCount(count - 1)}
        />
        <AnnouncedText style={styles.count}>{count}</AnnouncedText>
        <CountButton
          icon="add"
          label="Tăng số hành khách"
          disabled={count >= limit}
          onPress={() => changeCount(count + 1)}
        />
      </View>
      <Button modern title="Xong" disabled={isTooMany} onPress={apply} />
    </View>
  );

  // The list and the fields keep their place among their siblings whether isLow is true or false,
  // because a false value still holds its slot. This matters when the keyboard opens and changes
  // isLow: React keeps the fields mounted, so the one being typed in does not lose its focus. Taps
  // on buttons in the list count even with the keyboard open. A birth year is stripped to its
  // digits, so 19a9 becomes 199.
  return (
    <>
      {!isLow && title}
      <ScrollView bounces={false} keyboardShouldPersistTaps="handled" style={styles.list}>
        {isLow && title}
        {shown.map((draft, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: companions have no id, only their place in the list
          <View key={index} style={styles.card}>
            <Text style={styles.cardTitle}>{`Người đi cùng ${index + 1}`}</Text>
            <AccountEditTextField
              label="Họ và tên"
              value={draft.fullName}
              autoCapitalize="words"
              maxLength={100}
              onChangeText={(fullName) => updateDraft(index, { fullName })}
            />
            <AccountEditTextField
              label="Năm sinh"
              value={draft.birthYear}
              inputMode="numeric"
              maxLength={4}
              aria-invalid={isFaulty(draft)}
              style={isFaulty(draft) && styles.faulty}
              onChangeText={(text) => updateDraft(index, { birthYear: text.replace(/\D/g, '').slice(0, 4) })}
            />
          </View>
        ))}
        {isLow && steps}
      </ScrollView>
      {!isLow && steps}
    </>
  );
}

/**
 * On a lower screen, such as a phone on its side with the keyboard open, title and buttons scroll with the names.
 * Otherwise the names would have no room.
 */
const LEAST_HEIGHT = 320;

interface CountButtonProps {
  icon: IconName;
  label: string;
  disabled: boolean;
  onPress(): void;
}

function CountButton({ icon, label, disabled, onPress }: CountButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.countButton, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <AppIcon name={icon} size={24} color={COLORS.text} />
    </Pressable>
  );
}

/**
 * The list shrinks when space runs out, so the buttons outside it keep their height. The least
 * width and equally wide digits of the count keep the two buttons from shifting when it changes.
 */
const styles = StyleSheet.create({
  steps: { gap: SPACING.md },
  counter: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACING.xxl },
  count: { ...APP_TEXT.amount, minWidth: 40, textAlign: 'center', fontVariant: ['tabular-nums'] },
  countButton: {
    width: 48,
    height: 48,
    borderRadius: 24,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.control,
  },
  pressed: { backgroundColor: COLORS.controlPressed },
  disabled: { opacity: 0.4 },
  list: { flexShrink: 1 },
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.md, marginBottom: SPACING.md },
  cardTitle: APP_TEXT.heading,
  faulty: { borderColor: COLORS.danger, borderBottomColor: COLORS.danger },
  error: { ...APP_TEXT.muted, color: COLORS.danger },
});
