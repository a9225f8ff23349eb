/** The date of an ISO text as DD/MM/YYYY, without a change of the time zone. Other texts stay as they are. */
export function writtenDate(text: string | null | undefined): string | undefined {
  if (!text) return undefined;
  const [, year, month, day] = /^([0-9]{4})-([0-9]{2})-([0-9]{2})/.exec(text) ?? [];
  return year ? `${day}/${month}/${year}` : text;
}
