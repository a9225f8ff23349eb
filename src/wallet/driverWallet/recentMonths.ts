// Months of the phone's own time zone.

export const startOfPreviousMonth = (now = new Date()): Date => new Date(now.getFullYear(), now.getMonth() - 1, 1);

export const endOfThisMonth = (now = new Date()): Date =>
  new Date(now.getFullYear(), now.getMonth() + 1, 0, 23, 59, 59, 999);

/** False if `time` is not a valid date. */
export function isInThisOrLastMonth(time: string, now = new Date()): boolean {
  const moment = Date.parse(time);
  return moment >= startOfPreviousMonth(now).getTime() && moment <= endOfThisMonth(now).getTime();
}
