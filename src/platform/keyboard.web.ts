/** Browsers make room for their keyboard themselves. */
export function useKeyboardHeight(): number {
  return 0;
}
