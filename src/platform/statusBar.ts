import { StatusBar } from 'react-native';
import type { Unsubscribe } from './types';

/** The app also draws behind the status bar, so screens keep this height free at their top. */
export const statusBarHeight: number = StatusBar.currentHeight ?? 0;

/** `light` means light icons, for a dark header. The returned function brings back the former style. */
export function pushStatusBar(style: 'light' | 'dark'): Unsubscribe {
  const entry = StatusBar.pushStackEntry({ barStyle: style === 'light' ? 'light-content' : 'dark-content' });
  let removed = false;
  return () => {
    if (!removed) StatusBar.popStackEntry(entry);
    removed = true;
  };
}
