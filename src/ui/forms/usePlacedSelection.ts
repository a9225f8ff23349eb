import { useEffect, useState } from 'react';
import type { TextInputProps } from 'react-native';

/**
 * Selects text in a field or moves its cursor, once. The selection is released after it was drawn, and not before,
 * because phones report a typed text and its cursor at the same time.
 */
export function usePlacedSelection() {
  const [selection, select] = useState<TextInputProps['selection']>();
  useEffect(() => {
    if (selection) select(undefined);
  }, [selection]);
  return [selection, select] as const;
}
