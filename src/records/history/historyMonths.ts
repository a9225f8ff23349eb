/*
 * Sorts rides into calendar months for a list with headings. `monthKey` makes a key that sorts as
 * text, `monthSections` collects the rides under these keys, and `monthLabel` turns each key into
 * its heading.
 */
import type { Ride } from '@/rides/record/ride';
import { rideActivityDate } from '@/rides/schedule/rideStatusTexts';

type Dated = Pick<Ride, 'completedAt' | 'scheduledAt' | 'createdAt'>;

export interface HistoryMonth<Row> {
  key: string;
  title: string;
  data: Row[];
}

/** For example "2026-01". Empty if the ride has no date. */
export function monthKey(ride: Dated): string {
  const date = rideActivityDate(ride);
  if (Number.isNaN(date.getTime())) return '';
  return `${String(date.getFullYear()).padStart(4, '0')}-${String(date.getMonth() + 1).padStart(2, '0')}`;
}

/** "Tháng 1 / 2026" */
export function monthLabel(key: string): string {
  // An empty key has no second part and gives an empty title. `Number` drops the zero: "01"
  // becomes 1.
  const [year, month] = key.split('-');
  return month ? `Tháng ${Number(month)} / ${year}` : '';
}

/** Groups the rides by month. Within a month they keep their order. */
export function monthSections<Row extends Dated>(
  rides: readonly Row[],
  order: 'newest' | 'oldest',
): HistoryMonth<Row>[] {
  const months = new Map<string, Row[]>();
  for (const ride of rides) {
    const key = monthKey(ride);
    const month = months.get(key);
    if (month) month.push(ride);
    else months.set(key, [ride]);
  }
  // Padded with zeros, the keys sort by time: "2026-09" before "2026-10". The empty key sorts
  // first, so undated rides lead in 'oldest' and end 'newest'.
  const keys = [...months.keys()].sort();
  if (order === 'newest') keys.reverse();
  return keys.map((key) => ({ key, title: monthLabel(key), data: months.get(key) ?? [] }));
}
