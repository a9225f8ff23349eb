import { fieldsOf, rowsIn } from '@/core/api/answerFields';
import type { DropoffChange } from '@/rides/record/ride';

type CompleteChange = Required<DropoffChange> & { previous: DropoffChange['next'] };

/** The changes that have a number, a time and both places. Others are left out. */
export const readRideDropoffHistory = (value: unknown): CompleteChange[] =>
  rowsIn(value, (entry) => (isCompleteChange(entry) ? entry : null));

function isCompleteChange(value: unknown): value is CompleteChange {
  const { changeNumber, changedAt, previous, next } = fieldsOf(value);
  return (
    isCount(changeNumber) &&
    typeof changedAt === 'string' &&
    !Number.isNaN(Date.parse(changedAt)) &&
    isPlace(previous) &&
    isPlace(next)
  );
}

function isPlace(value: unknown): boolean {
  const { address, lat, lng } = fieldsOf(value);
  return typeof address === 'string' && address.trim() !== '' && Number.isFinite(lat) && Number.isFinite(lng);
}

const isCount = (value: unknown): value is number => Number.isInteger(value) && (value as number) > 0;

/** How often the drop-off was changed, and where it was before each change, as pairs of label and value. */
export function rideDropoffHistoryRows(history: unknown, count: unknown): [label: string, value: string][] {
  if (!isCount(count)) return [];
  const changes = readRideDropoffHistory(history)
    .filter(({ changeNumber }) => changeNumber <= count)
    .sort((a, b) => a.changeNumber - b.changeNumber);
  return [
    ['Số lần đổi điểm đến', String(count)],
    ...changes.map(({ changeNumber, previous }): [string, string] => [
      count === 1 ? 'Điểm đến cũ' : `Điểm đến cũ ${changeNumber}`,
      previous.address,
    ]),
  ];
}
