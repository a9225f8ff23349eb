/** What a calendar shows: the days of a month, the months of its year, or twelve years. */
export interface CalendarPage {
  view: 'days' | 'months' | 'years';
  /** YYYY-MM */
  month: string;
  firstYear: number;
}

const YEARS_PER_PAGE = 12;

export const yearOf = (date: string) => Number(date.slice(0, 4));
export const monthOf = (date: string) => Number(date.slice(5, 7));
export const monthKey = (year: number, month: number) => `${year}-${String(month).padStart(2, '0')}`;

/** The page that shows the month of an ISO date. */
export const calendarPageOf = (date: string): CalendarPage => ({
  view: 'days',
  month: date.slice(0, 7),
  firstYear: firstYearOfPage(yearOf(date)),
});

export const firstYearOfPage = (year: number) => year - (year % YEARS_PER_PAGE);
export const yearsOfPage = (firstYear: number) =>
  Array.from({ length: YEARS_PER_PAGE }, (_, index) => firstYear + index);

/** The page before or after; null beyond the limits. */
export function turnedPage(
  page: CalendarPage,
  direction: -1 | 1,
  { minimum, maximum }: { minimum: string; maximum: string },
): CalendarPage | null {
  if (page.view === 'years') {
    const firstYear = page.firstYear + direction * YEARS_PER_PAGE;
    const reachesLimit = direction < 0 ? page.firstYear <= yearOf(minimum) : firstYear > yearOf(maximum);
    return reachesLimit ? null : { ...page, firstYear };
  }
  const months = yearOf(page.month) * 12 + monthOf(page.month) - 1 + direction * (page.view === 'months' ? 12 : 1);
  const month = monthKey(Math.floor(months / 12), (months % 12) + 1);
  const compared = page.view === 'months' ? 4 : 7; // the year alone, or the month too
  const isWithin =
    month.slice(0, compared) >= minimum.slice(0, compared) && month.slice(0, compared) <= maximum.slice(0, compared);
  return isWithin ? { ...page, month } : null;
}
