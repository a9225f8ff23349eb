import { StatusBar } from 'react-native';
import type { Unsubscribe } from './types';

/** The app draws under the bar: screens keep this much free at their top. */
export const statusBarHeight: number = StatusBar.currentHeight ?? 0;

/** `light`: light signs on a dark header. Removing the entry brings back the one below. */
export function pushStatusBar(style: 'light' | 'dark'): Unsubscribe {
  const entry = StatusBar.pushStackEntry({ barStyle: style === 'light' ? 'light-content' : 'dark-content' });
  let removed = false;
  return () => {
    if (!removed) StatusBar.popStackEntry(entry);
    removed = true;
  };
}
