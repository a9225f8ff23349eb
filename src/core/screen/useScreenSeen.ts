import { useAppActive } from './useAppActive';
import { useScreenInFront } from './useScreenInFront';

/** Whether the user looks at the screen around the caller: it is in front, and so is the app. */
export function useScreenSeen(): boolean {
  const isInFront = useScreenInFront();
  const isAppActive = useAppActive();
  return isInFront && isAppActive;
}
