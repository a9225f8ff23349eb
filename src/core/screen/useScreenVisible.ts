import { useAppActive } from './useAppActive';
import { useScreenInFront } from './useScreenInFront';

/** Whether the user can see the screen that contains the component: the screen is in front, and so is the app. */
export function useScreenVisible(): boolean {
  const isInFront = useScreenInFront();
  const isAppActive = useAppActive();
  return isInFront && isAppActive;
}
