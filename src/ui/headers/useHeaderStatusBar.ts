import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { pushStatusBar } from '@/platform/statusBar';

/**
 * Shows light or dark icons in the status bar while the screen is focused. The bar itself is transparent: the header
 * paints `backgroundColor` under it.
 */
export function useHeaderStatusBar(light: boolean, _backgroundColor?: string, enabled = true): void {
  useFocusEffect(
    useCallback(() => {
      if (enabled) return pushStatusBar(light ? 'light' : 'dark');
    }, [light, enabled]),
  );
}
