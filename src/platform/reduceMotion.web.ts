/*
 * Follows the browser's media query for reduced motion, so that components render again when the
 * setting changes while the page is open.
 */
import { useSyncExternalStore } from 'react';

const wish = window.matchMedia('(prefers-reduced-motion: reduce)');

function subscribe(listener: () => void) {
  wish.addEventListener('change', listener);
  return () => wish.removeEventListener('change', listener);
}

export function useReduceMotion(): boolean {
  return useSyncExternalStore(subscribe, () => wish.matches);
}
