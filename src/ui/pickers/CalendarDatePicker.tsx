/*
 * Shows a modal calendar that keeps two things apart: the selected day and the page being looked
 * at. Turning pages or choosing a month or year moves the page and leaves the selected day alone;
 * a press on a day changes the selection alone. Choosing a year leads to the months, and choosing
 * a month leads to the days. The limits grey out cells and stop the turn buttons at the ends. The
 * caller hears nothing of the selection until the user confirms, and then gets it as text.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { AnnouncedText, useChangeAnnouncement } from '../controls/AnnouncedText';
import { AppIcon, type IconName } from '../controls/AppIcon';
import { Button } from '../controls/Button';
import { toggled } from '../controls/toggled';
import { ACCOUNT_TYPOGRAPHY, APP_TEXT, APP_UI } from '../theme/appTheme';
import { COLORS, RADIUS } from '../theme/tokens';
import { calendarDateLimits, calendarDateText, calendarMonthDays, initialCalendarDate } from './calendarDates';
import {
  type CalendarPage,
  calendarPageOf,
  firstYearOfPage,
  monthKey,
  monthOf,
  turnedPage,
  yearOf,
  yearsOfPage,
} from './calendarPages';
import { PickerModal } from './PickerModal';

interface CalendarDatePickerProps {
  label: string;
  /** The field's text. */
  value: string;
  /** ISO dates. */
  minimumDate?: string;
  /**
   * Both limits are optional; the picker works with the completed pair that is computed from them.
   */
  maximumDate?: string;
  /** Receives the chosen day as DD/MM/YYYY. */
  onConfirm: (text: string) => void;
  /**
   * Called by the cancel button and by the modal's own way of closing. The picker does not hide
   * itself, so the caller has to remove it.
   */
  onCancel: () => void;
}

export function CalendarDatePicker({
  label,
  value,
  minimumDate,
  maximumDate,
  onConfirm,
  onCancel,
}: CalendarDatePickerProps) {
  const limits = calendarDateLimits(minimumDate, maximumDate);
  // Read from the field's text on the first render alone. A later change of the text has no effect
  // unless the picker is mounted anew, which the date field brings about with a key made of value
  // and limits.
  const [selected, setSelected] = useState(() => initialCalendarDate(value, limits));
  // Opens on the page that holds the selected day. From then on the two move independently.
  const [page, setPage] = useState(() => calendarPageOf(selected));
  // Turning a page changes text far from the pressed button, so the new period is announced. In
  // the years view that is the range alone, since no month is shown there.
  useChangeAnnouncement(page.view === 'years' ? yearText(page) : `${monthText(page)} ${yearText(page)}`);
  // Compares ISO texts, cut to the length of the given one, so the same check serves days, months
  // and years. With a minimum of 2024-03-15, the day 2024-03-14 is outside, but the month 2024-03
  // is not, because some of its days can be chosen. Text order equals date order here as long as
  // months and days have their leading zeros.
  const isOutside = (date: string) =>
    date < limits.minimum.slice(0, date.length) || date > limits.maximum.slice(0, date.length);

  return (
    <PickerModal title={label} onClose={onCancel} closeLabel="Huỷ chọn ngày" maxWidth={440}>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        <Text role="heading" aria-level={2} style={styles.title}>
          {label}
        </Text>
        <AnnouncedText style={styles.preview}>{calendarDateText(selected)}</AnnouncedText>

        <View style={styles.navigation}>
          <TurnButton icon="chevron-back" label="Lịch trước" target={turnedPage(page, -1, limits)} onTurn={setPage} />
          <PeriodButtons page={page} onChange={setPage} />
          <TurnButton icon="chevron-forward" label="Lịch sau" target={turnedPage(page, 1, limits)} onTurn={setPage} />
        </View>

        {page.view === 'days' && (
          <Days month={page.month} selected={selected} isOutside={isOutside} onChoose={setSelected} />
        )}
        {page.view === 'months' && (
          <View style={[styles.grid, styles.periodGrid]}>
            {MONTHS.map((month) => {
              // Combines the year of the page with the month of the cell. The highlighted cell is
              // the month of the page, which need not be that of the selected day.
              const key = monthKey(yearOf(page.month), month);
              return (
                <Cell
                  key={month}
                  text={`Tháng ${month}`}
                  selected={key === page.month}
                  disabled={isOutside(key)}
                  onPress={() => setPage({ ...page, view: 'days', month: key })}
                />
              );
            })}
          </View>
        )}
        {page.view === 'years' && (
          <View style={[styles.grid, styles.periodGrid]}>
            {yearsOfPage(page.firstYear).map((year) => (
              <Cell
                key={year}
                text={String(year)}
                label={`Năm ${year}`}
                selected={year === yearOf(page.month)}
                disabled={isOutside(String(year))}
                onPress={() => setPage({ ...page, view: 'months', month: monthKey(year, monthOf(page.month)) })}
              />
            ))}
          </View>
        )}

        <View style={styles.buttons}>
          <Button modern variant="neutral" title="Huỷ" onPress={onCancel} style={styles.button} />
          <Button
            modern
            title="Chọn ngày"
            disabled={isOutside(selected)}
            onPress={() => onConfirm(calendarDateText(selected))}
            style={styles.button}
          />
        </View>
      </ScrollView>
    </PickerModal>
  );
}

/**
 * The month is the page's key, the selected day a full ISO date. The day may lie in another month,
 * and then no cell is highlighted.
 */
interface DaysProps {
  month: string;
  selected: string;
  isOutside: (date: string) => boolean;
  onChoose: (date: string) => void;
}

/**
 * Lays out the weekday names and the days in one wrapping row of sevenths. Empty places keep the
 * days under their weekdays, so they have to be rendered as well. Their index serves as key and
 * cannot clash with a day's key, which is a whole date. The number of a day starts at the ninth
 * character: "2024-05-07" gives "07" and then 7.
 */
function Days({ month, selected, isOutside, onChoose }: DaysProps) {
  const days = calendarMonthDays(yearOf(month), monthOf(month));
  return (
    <View style={styles.grid}>
      {WEEKDAYS.map((weekday) => (
        <Text key={weekday} style={styles.weekday}>
          {weekday}
        </Text>
      ))}
      {days.map((day, place) =>
        day ? (
          <Cell
            key={day}
            day
            text={String(Number(day.slice(8)))}
            label={calendarDateText(day)}
            selected={day === selected}
            disabled={isOutside(day)}
            onPress={() => onChoose(day)}
          />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: an empty place has no other key
          <View key={place} style={styles.day} />
        ),
      )}
    </View>
  );
}

/**
 * Serves both the button and the announcement, so the two name a month alike.
 */
const monthText = ({ month }: CalendarPage) => `Tháng ${monthOf(month)}`;
/**
 * A page of years is named by its first and last year, both included: twelve years from 2016 end
 * with 2016 + 11 = 2027.
 */
const yearText = ({ view, month, firstYear }: CalendarPage) =>
  view === 'years' ? `${firstYear}–${firstYear + 11}` : String(yearOf(month));

/** The shown month and year. A press on one of them opens its own view, and another press closes it. */
function PeriodButtons({ page, onChange }: { page: CalendarPage; onChange: (page: CalendarPage) => void }) {
  // In the years view the month button is left out, because the heading then names a range of
  // years, to which a single month would not fit.
  const { view, month } = page;
  // In the months view, "months" gives "days" and "years" gives "years". The year button also sets
  // the first year anew from the page's month, so the view opens on the range with the current
  // year.
  const toggle = (other: 'months' | 'years') => (view === other ? 'days' : other);
  return (
    <View style={styles.periods}>
      {view !== 'years' && (
        <PeriodButton
          label="Chọn tháng"
          text={monthText(page)}
          onPress={() => onChange({ ...page, view: toggle('months') })}
        />
      )}
      <PeriodButton
        label="Chọn năm"
        text={yearText(page)}
        onPress={() => onChange({ ...page, view: toggle('years'), firstYear: firstYearOfPage(yearOf(month)) })}
      />
    </View>
  );
}

/**
 * The label says what the button does and would hide the visible text from a screen reader, so the
 * current period is given as the value.
 */
function PeriodButton({ label, text, onPress }: { label: string; text: string; onPress: () => void }) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-valuetext={text}
      hitSlop={2}
      onPress={onPress}
      style={({ pressed }) => [styles.period, pressed && styles.pressed]}
    >
      <Text style={styles.periodText}>{text}</Text>
    </Pressable>
  );
}

/**
 * Describes a turn by its destination and not by a direction; the picker works out that page
 * beforehand.
 */
interface TurnButtonProps {
  icon: IconName;
  label: string;
  /** Null at the limits. */
  target: CalendarPage | null;
  onTurn: (page: CalendarPage) => void;
}

/**
 * The target decides both where the button leads and whether it can be pressed, so the two cannot
 * disagree. The check inside the press handler is there for the type, as a disabled button does
 * not fire.
 */
function TurnButton({ icon, label, target, onTurn }: TurnButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={!target}
      disabled={!target}
      hitSlop={2}
      onPress={() => target && onTurn(target)}
      style={({ pressed }) => [styles.turn, pressed && styles.pressed, !target && styles.disabled]}
    >
      <AppIcon name={icon} color={COLORS.text} />
    </Pressable>
  );
}

/**
 * Shared by days, months and years, so that all three look and are announced alike when selected
 * or disabled.
 */
interface CellProps {
  text: string;
  /**
   * For a screen reader, where the text is too short to stand alone: a day is read as its whole
   * date. Without it the text is used.
   */
  label?: string;
  /** A narrow cell: seven in a row instead of three. */
  day?: boolean;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * The order of the styles matters, as later ones win. A selected cell keeps its full blue while
 * pressed, and a disabled one just fades, so a selected day outside the limits can still be
 * recognised.
 */
function Cell({ text, label = text, day = false, selected, disabled, onPress }: CellProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...toggled(selected)}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        day ? styles.day : styles.periodCell,
        pressed && styles.pressedCell,
        selected && styles.selected,
        disabled && styles.disabled,
      ]}
    >
      <Text style={[styles.cellText, selected && styles.selectedText]}>{text}</Text>
    </Pressable>
  );
}

/**
 * From Monday to Sunday. The order has to match the empty places that the day list puts before the
 * first of a month, or the days stand under wrong names.
 */
const WEEKDAYS = ['T2', 'T3', 'T4', 'T5', 'T6', 'T7', 'CN'];
/**
 * The numbers 1 to 12, counted from one as in the month keys, not from zero as in a JavaScript
 * Date.
 */
const MONTHS = Array.from({ length: 12 }, (_, index) => index + 1);

/**
 * Seven cells take 7 × 14.28 = 99.96 percent, so a seventh still fits and an eighth does not.
 */
const SEVENTH = '14.28%'; // phones round the widths: seven times 100 / 7 can be too wide for one line
/**
 * The base of everything that can be pressed in the calendar. It is spread first, so a style can
 * override it, as the month and year cells do with a minimum height of 52. The constant type keeps
 * "center" from widening to a plain string, which the style types refuse.
 */
const cell = { minHeight: 44, borderRadius: RADIUS.button, alignItems: 'center', justifyContent: 'center' } as const;

/**
 * A month can touch six weeks. Six rows of 44 take 264 of the grid's 295, which leaves 31 for the
 * weekday names. Twelve months or years need four rows of 52, or 208, and the rest is spread
 * between them. Thus the buttons below stay in place when the view changes.
 */
const styles = StyleSheet.create({
  scroll: { flexGrow: 0 },
  content: { padding: 16 },
  title: { ...APP_TEXT.heading, textAlign: 'center' },
  preview: { ...ACCOUNT_TYPOGRAPHY.value, color: COLORS.muted, textAlign: 'center', marginTop: 2 },
  navigation: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', marginVertical: 8 },
  periods: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 4, flexShrink: 1 },
  period: { ...cell, minWidth: 44, paddingHorizontal: 12 },
  periodText: { ...ACCOUNT_TYPOGRAPHY.amount, color: APP_UI.blue },
  turn: { ...cell, minWidth: 44 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', minHeight: 295 }, // the same height in every view
  periodGrid: { alignContent: 'space-around' },
  weekday: {
    ...ACCOUNT_TYPOGRAPHY.caption,
    width: SEVENTH,
    color: COLORS.muted,
    textAlign: 'center',
    paddingVertical: 6,
  },
  day: { ...cell, width: SEVENTH },
  periodCell: { ...cell, width: `${100 / 3}%`, minHeight: 52 },
  cellText: { ...ACCOUNT_TYPOGRAPHY.numeric, color: APP_UI.ink, textAlign: 'center' },
  selected: { backgroundColor: APP_UI.blue },
  selectedText: { color: COLORS.onPrimary, fontWeight: '600' },
  pressedCell: { backgroundColor: APP_UI.blueSoft },
  pressed: { opacity: 0.6 },
  disabled: { opacity: 0.3 },
  buttons: { flexDirection: 'row', gap: 12, marginTop: 12 },
  button: { flex: 1 },
});
