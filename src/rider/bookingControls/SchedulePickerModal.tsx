/*
 * Lets the rider choose a day and a time slot, and checks the choice before it is reported. The
 * wanted time, a reading of the server's clock and the policy go into scheduleChoice, which gives
 * the days, the current day and the slot; the two columns are drawn from that result. A tap
 * changes the wanted time, and all the rest follows from it. Confirming reads the clock again,
 * because time may have passed since the slots were worked out.
 */
import { useMemo, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { serverDate } from '@/core/api/serverClock';
import {
  clampScheduleDate,
  DEFAULT_SCHEDULE_POLICY,
  isValidScheduleDate,
  normalizeSchedulePolicy,
  SCHEDULE_SLOT_MINUTES,
  type ScheduleDay,
  type SchedulePolicy,
} from '@/rides/schedule/schedulePolicy';
import { formatScheduledTime } from '@/rides/schedule/scheduleTexts';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { useModalEntry } from '@/ui/controls/modalEntries';
import { type ListRef, useChosenInView } from '@/ui/controls/useChosenInView';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import { ControlSheet, SheetTitle } from './ControlSheet';
import { scheduleChoice } from './scheduleChoice';

interface SchedulePickerModalProps {
  visible: boolean;
  /** Null if the booking is for now. */
  initialDate: Date | null;
  policy?: SchedulePolicy;
  /** The policy is being read. */
  policyLoading?: boolean;
  onConfirm(date: Date): void;
  /**
   * The button for a ride right now appears only if this is given and the booking already has a
   * time.
   */
  onChooseNow?: () => void;
  onClose(): void;
}

/** The picker for the pickup time. The component that opens it also closes it. */
export function SchedulePickerModal({ visible, onClose, ...picker }: SchedulePickerModalProps) {
  return (
    <ControlSheet keepsChoice visible={visible} label="Chọn ngày giờ đón" onClose={onClose}>
      <SchedulePicker {...picker} onClose={onClose} />
    </ControlSheet>
  );
}

function SchedulePicker({
  initialDate,
  policy: givenPolicy = DEFAULT_SCHEDULE_POLICY,
  policyLoading = false,
  onConfirm,
  onChooseNow,
  onClose,
}: Omit<SchedulePickerModalProps, 'visible'>) {
  // Kept between renders so that the choice below, which depends on this object, is not worked out
  // anew each time.
  const policy = useMemo(() => normalizeSchedulePolicy(givenPolicy), [givenPolicy]);
  // The choice stays when another policy arrives, as far as that allows it.
  const [wanted, setWanted] = useModalEntry('pickupTime', () => initialDate);
  // Holds one reading of the clock, so the slots do not shift while the rider looks at them. The
  // function itself is passed, so React calls it for the first render only.
  const [now, setNow] = useState(serverDate);
  const [error, setError] = useState<string | null>(null);
  // A day can have no times left; slot is then missing, and the result line below is left out.
  const { days, day, slot } = useMemo(() => scheduleChoice(wanted, now, policy), [wanted, now, policy]);
  // A booking that is already for now has nothing to go back to.
  const isNowOffered = initialDate !== null && onChooseNow !== undefined;
  const { modalMaxHeight, fontScale } = useResponsiveLayout();
  // With large text, a day has two lines, and a part of the next day must show.
  const leastHeight = Math.max(96, 68 * fontScale);
  // The column gets what the rest of the sheet leaves, between leastHeight and 280; the button for
  // a ride right now takes 40 more. With that button, a font scale of 1 and a modal height of 400,
  // it is 400 - 255 = 145. With a height of 600 the 345 left are cut to 280. With a scale of 2 and
  // a height of 400 the remainder is negative, and the least height of 136 holds.
  const height = Math.max(leastHeight, Math.min(280, modalMaxHeight - (isNowOffered ? 255 : 215) * fontScale));

  // An error belongs to the choice it was raised for, so a new choice removes it.
  const pickTime = (at: Date) => {
    setWanted(at);
    setError(null);
  };
  /** Chooses the first time of the day that can still be booked. */
  const pickDay = ({ date }: ScheduleDay) => {
    // Renews the clock reading, so that the slots of the chosen day are worked out for the present
    // moment and not for when the sheet opened.
    setNow(serverDate());
    pickTime(date);
  };
  // Either reports a time or sets an error; the sheet stays open after an error.
  const confirm = () => {
    // One reading serves both the check and the clamping, so the two cannot disagree about the
    // present moment.
    const pressedAt = serverDate();
    if (!slot) return setError('Không còn khung giờ trong ngày này. Chọn ngày khác.');
    // The slot on the screen was worked out from the older reading and may have become too near
    // since then. What goes out is the clamped time, not the slot itself.
    if (isValidScheduleDate(slot.at, pressedAt, policy)) {
      return onConfirm(clampScheduleDate(slot.at, pressedAt, SCHEDULE_SLOT_MINUTES, policy));
    }
    // The limits come from the policy in use: with 30 minutes and 7 days the message names 30 and
    // 7.
    const { minLeadMinutes, maxLeadDays } = policy;
    setError(`Chọn giờ cách hiện tại ít nhất ${minLeadMinutes} phút (tối đa ${maxLeadDays} ngày).`);
  };

  // Days without slots stay in their column but cannot be pressed. A slot's label is also its key,
  // so labels must differ within a day. The error stands outside the scrolling area, so it can be
  // seen however far the rider has scrolled.
  return (
    <>
      <ScrollView bounces={false} style={styles.area} contentContainerStyle={styles.content}>
        <SheetTitle title="Chọn ngày giờ đón" />
        <View style={styles.columns}>
          <Column
            title="Ngày"
            height={height}
            style={styles.dayColumn}
            options={days.map((one) => ({ ...one, disabled: one.slots.length === 0, onPress: () => pickDay(one) }))}
            chosenKey={day.key}
          />
          <Column
            key={day.key} // the times of another day are shown from the top
            title="Giờ"
            height={height}
            style={styles.timeColumn}
            options={day.slots.map(({ label, at }) => ({ key: label, label, onPress: () => pickTime(at) }))}
            chosenKey={slot?.label}
            emptyText="Không còn khung giờ hôm nay"
          />
        </View>
        {slot && <Text style={styles.result}>{`Đón lúc: ${formatScheduledTime(slot.at)}`}</Text>}
      </ScrollView>
      {error && (
        <AnnouncedText role="alert" style={styles.error}>
          {error}
        </AnnouncedText>
      )}
      {isNowOffered && <Button modern variant="outline" title="Đi ngay" onPress={onChooseNow} />}
      <View style={styles.buttons}>
        <Button modern variant="neutral" title="Đóng" onPress={onClose} style={styles.button} />
        <Button modern title="Xác nhận" loading={policyLoading} onPress={confirm} style={styles.button} />
      </View>
    </>
  );
}

interface ColumnProps {
  title: string;
  height: number;
  style: object;
  /**
   * The key identifies a row for React and also marks the chosen one, so it must be unique within
   * its column.
   */
  options: { key: string; label: string; disabled?: boolean; onPress(): void }[];
  /**
   * Undefined if nothing is chosen; no row is then marked.
   */
  chosenKey?: string;
  emptyText?: string;
}

/**
 * One scrolling list of radio options, used for the days and for the times.
 */
function Column({ title, height, style, options, chosenKey, emptyText }: ColumnProps) {
  const list: ListRef = useRef(null);
  // Of all rows, the chosen one alone gets the chosenRow ref, which together with the list's ref
  // tells the hook what to bring into view.
  const { scroller, chosenRow } = useChosenInView(list, chosenKey);
  // The column scrolls inside the sheet's own vertical scroll view, and Android needs
  // nestedScrollEnabled for that. In the style list the later entry wins, so a chosen row keeps
  // its colour while it is pressed.
  return (
    <View style={style}>
      <Text style={styles.columnTitle}>{title}</Text>
      <ScrollView ref={list} {...scroller} nestedScrollEnabled role="radiogroup" aria-label={title} style={{ height }}>
        {options.length === 0 && <Text style={styles.empty}>{emptyText}</Text>}
        {options.map(({ key, label, disabled = false, onPress }) => (
          <Pressable
            key={key}
            ref={key === chosenKey ? chosenRow : undefined}
            role="radio"
            aria-checked={key === chosenKey}
            aria-disabled={disabled}
            disabled={disabled}
            onPress={onPress}
            style={({ pressed }) => [
              styles.option,
              pressed && styles.pressed,
              key === chosenKey && styles.chosen,
              disabled && styles.disabled,
            ]}
          >
            <Text numberOfLines={2} style={[styles.optionText, key === chosenKey && styles.chosenText]}>
              {label}
            </Text>
          </Pressable>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * At the full height of 280, rows of 51 give about 5.5 lines. The times take the width that the
 * days leave, and digits of equal width keep them aligned below each other.
 */
const styles = StyleSheet.create({
  area: { flexGrow: 0 }, // the buttons below it stay in view
  content: { gap: SPACING.md },
  columns: { flexDirection: 'row', gap: SPACING.md },
  dayColumn: { width: '36%' },
  timeColumn: { flex: 1 },
  columnTitle: { ...APP_TEXT.muted, textAlign: 'center', marginBottom: SPACING.xs },
  option: {
    minHeight: 51, // so that half a line shows at the end of the list, if there is more
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: SPACING.xs,
    paddingVertical: SPACING.xs,
    borderRadius: RADIUS.button,
  },
  pressed: { backgroundColor: COLORS.control },
  chosen: { backgroundColor: COLORS.primaryLight },
  disabled: { opacity: 0.35 },
  optionText: { ...APP_TEXT.body, textAlign: 'center', fontVariant: ['tabular-nums'] },
  chosenText: { fontWeight: '600', color: COLORS.primary },
  empty: { ...APP_TEXT.muted, textAlign: 'center', padding: SPACING.md },
  result: { ...APP_TEXT.heading, textAlign: 'center' },
  error: { ...APP_TEXT.muted, textAlign: 'center', color: COLORS.danger },
  buttons: { flexDirection: 'row', gap: SPACING.md },
  button: { flex: 1 },
});
