import { useRef } from 'react';

/**
 * The first tap selects the whole content of a field. What is typed next then replaces an amount, instead of making it
 * a thousand times as much. A second tap sets the cursor. After typing or leaving the field, the next tap selects
 * everything again.
 */
export function useReplacingTap(selectAll: () => void) {
  const isTapped = useRef(false);
  const tap = () => {
    if (!isTapped.current) selectAll();
    isTapped.current = true;
  };
  const selectAllAgain = () => {
    isTapped.current = false;
  };
  return { taps: { onPress: tap, onClick: tap }, selectAllAgain }; // browsers report a press as a click
}
