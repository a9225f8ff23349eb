const CODE_LENGTH = 8;

/** The short code by which users name a ride ("#1A2B3C4D"). */
export const formatRideCode = (rideId: string): string => `#${rideId.slice(0, CODE_LENGTH).toUpperCase()}`;

/** A code as typed or pasted, down to its digits. It may still be too short. */
export function normalizeRideCodeInput(text: string): string {
  const digits = text.replace(/[^0-9a-f]/gi, '');
  return digits.slice(0, CODE_LENGTH).toUpperCase();
}
