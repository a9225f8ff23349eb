import { useRef } from 'react';

/**
 * A tap selects all of a field, so that what is typed next replaces it instead of making an amount a thousand times as
 * much. Only a second tap sets the cursor. What is typed begins anew, and so does leaving the field.
 */
export function useReplacingTap(selectAll: () => void) {
  const isTapped = useRef(false);
  const tap = () => {
    if (!isTapped.current) selectAll();
    isTapped.current = true;
  };
  const beginAnew = () => {
    isTapped.current = false;
  };
  return { taps: { onPress: tap, onClick: tap }, beginAnew }; // a click is what a browser calls a press
}
