import { BackHandler } from 'react-native';
import type { Unsubscribe } from './types';

/** The newest handler is called first. It returns `true` if it has handled the press. */
export function onHardwareBack(handler: () => boolean): Unsubscribe {
  const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
  return () => subscription.remove();
}
