export { writtenDate as privateDateLabel } from '@/core/text/writtenDate';

const GENDERS = new Map([
  ['MALE', 'Nam'],
  ['FEMALE', 'Nữ'],
  ['OTHER', 'Khác'],
]);

/** A gender that the app does not know is shown as it is. */
export const privateGenderLabel = (gender: string | null | undefined): string | undefined =>
  gender ? (GENDERS.get(gender.toUpperCase()) ?? gender) : undefined;
