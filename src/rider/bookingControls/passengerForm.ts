import type { Companion } from '@/rides/record/bookingTypes';

const EARLIEST_BIRTH_YEAR = 1900;

/** A companion as the rider types it. */
export interface PassengerDraft {
  fullName: string;
  birthYear: string;
}

export const emptyPassenger = (): PassengerDraft => ({ fullName: '', birthYear: '' });

/** One form for each person besides the rider. */
export const passengerDrafts = (count: number, companions: Companion[]): PassengerDraft[] =>
  Array.from({ length: count - 1 }, (_, index) => {
    const { fullName = '', birthYear } = companions[index] ?? {};
    return { fullName, birthYear: birthYear === undefined ? '' : String(birthYear) };
  });

/**
 * Adds empty forms, but never removes one: if the rider lowers the count and raises it again, the names are still
 * there.
 */
export const withRoomFor = (count: number, drafts: PassengerDraft[]): PassengerDraft[] => [
  ...drafts,
  ...Array.from({ length: Math.max(0, count - 1 - drafts.length) }, emptyPassenger),
];

export const companionOf = ({ fullName, birthYear }: PassengerDraft): Companion => ({
  fullName: fullName.trim(),
  ...(birthYear && { birthYear: Number(birthYear) }),
});

/** A birth year may be left out. */
export const hasSoundBirthYear = ({ birthYear }: Companion, thisYear: number): boolean =>
  birthYear === undefined || (birthYear >= EARLIEST_BIRTH_YEAR && birthYear <= thisYear);
