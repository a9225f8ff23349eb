/** Unit tests have no animations. */
export function useReduceMotion(): boolean {
  return true;
}
