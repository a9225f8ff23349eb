/** Mounted once in the app root. Draws the alerts that the phone's own dialog cannot show. */
export function AlertHost(): React.ReactElement | null {
  return null;
}
