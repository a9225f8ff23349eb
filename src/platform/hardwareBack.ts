import { BackHandler } from 'react-native';
import type { Unsubscribe } from './types';

/** The newest handler is asked first; `true` says that the press is handled. */
export function onHardwareBack(handler: () => boolean): Unsubscribe {
  const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
  return () => subscription.remove();
}
