import { useEffect, useState } from 'react';
import type { TextInputProps } from 'react-native';

/**
 * Selects text in a field once, or puts its cursor somewhere; then the user has it again. Not until it was drawn: phones
 * tell of each typed text and of its cursor at once.
 */
export function usePlacedSelection() {
  const [selection, select] = useState<TextInputProps['selection']>();
  useEffect(() => {
    if (selection) select(undefined);
  }, [selection]);
  return [selection, select] as const;
}
