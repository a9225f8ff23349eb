/** The day of an ISO text as DD/MM/YYYY, just as it is written there: no time zone moves it. Other texts stay. */
export function writtenDate(text: string | null | undefined): string | undefined {
  if (!text) return undefined;
  const [, year, month, day] = /^([0-9]{4})-([0-9]{2})-([0-9]{2})/.exec(text) ?? [];
  return year ? `${day}/${month}/${year}` : text;
}
