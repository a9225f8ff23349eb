const CODE_LENGTH = 8;

/** The short code by which users name a ride ("#1A2B3C4D"). */
export const formatRideCode = (rideId: string): string => `#${rideId.slice(0, CODE_LENGTH).toUpperCase()}`;

/** Keeps the hexadecimal digits of a typed or pasted code. The result may be too short for a code. */
export function normalizeRideCodeInput(text: string): string {
  const digits = text.replace(/[^0-9a-f]/gi, '');
  return digits.slice(0, CODE_LENGTH).toUpperCase();
}
