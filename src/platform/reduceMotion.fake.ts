/** Screens stand still in unit tests. */
export function useReduceMotion(): boolean {
  return true;
}
