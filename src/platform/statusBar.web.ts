import type { Unsubscribe } from './types';

export const statusBarHeight: number = 0;

export function pushStatusBar(_style: 'light' | 'dark'): Unsubscribe {
  return () => undefined;
}
