/*
 * Draws a ride status as a coloured pill. The status picks a label and a tone from one table, and
 * the tone picks the colours from another, so statuses with the same tone look alike.
 */
import { StyleSheet, Text, View } from 'react-native';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS } from '@/ui/theme/tokens';
import type { RideStatus } from '../record/ride';

type Tone = 'amber' | 'active' | 'neutral' | 'danger';

/**
 * The Record type makes the compiler demand an entry for each RideStatus, so adding a status there
 * fails to compile until it has a label here.
 */
export const STATUS_META: Readonly<Record<RideStatus, { label: string; tone: Tone }>> = {
  RESERVED: { label: 'Đặt trước', tone: 'amber' },
  SEARCHING: { label: 'Đang tìm tài xế', tone: 'amber' },
  ACCEPTED: { label: 'Đã ghép tài xế', tone: 'active' },
  ARRIVED: { label: 'Chờ chở khách', tone: 'active' },
  ON_RIDE: { label: 'Đang di chuyển', tone: 'active' },
  ARRIVED_DROPOFF: { label: 'Đã tới điểm trả', tone: 'active' },
  COMPLETED: { label: 'Hoàn tất', tone: 'neutral' },
  CANCELLED: { label: 'Đã huỷ', tone: 'danger' },
};

/** For a status that this version of the app does not know. */
const UNKNOWN = { label: '—', tone: 'neutral' } as const;

interface Props {
  status: RideStatus;
  /** Replaces the usual text of the status. */
  label?: string;
}

export function StatusBadge({ status, label }: Props) {
  // By its type the lookup cannot miss, but at run time it can; without the fallback, reading
  // meta.tone would then throw. Further down, an empty label is kept as given, since ?? replaces
  // only null and undefined.
  const meta = STATUS_META[status] ?? UNKNOWN;
  const { backgroundColor, color } = TONES[meta.tone];
  return (
    <View style={styles.line}>
      <View style={[styles.badge, { backgroundColor }]}>
        <Text style={[styles.label, { color }]}>{label ?? meta.label}</Text>
      </View>
    </View>
  );
}

/**
 * Can stand below the component, which reads it only when rendering, after the module has loaded.
 */
const TONES: Record<Tone, { backgroundColor: string; color: string }> = {
  amber: { backgroundColor: COLORS.warningBg, color: COLORS.warningText },
  active: { backgroundColor: COLORS.surfaceAlt, color: COLORS.textStrong },
  neutral: { backgroundColor: COLORS.surface, color: COLORS.textStrong },
  danger: { backgroundColor: COLORS.dangerBg, color: COLORS.danger },
};

const styles = StyleSheet.create({
  line: { flexDirection: 'row' }, // keeps the badge as wide as its text, also in a column
  badge: { flexShrink: 1, paddingHorizontal: 10, paddingVertical: 4, borderRadius: RADIUS.pill },
  label: { fontSize: FONT_SIZE.caption, lineHeight: 16, fontWeight: FONT_WEIGHT.medium },
});
