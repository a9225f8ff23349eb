import { useState } from 'react';

/** The last value that was not null: a dialog still shows it while it fades away. */
export function useLastShown<Value>(value: Value | null): Value | null {
  const [last, setLast] = useState(value);
  if (value !== null && value !== last) setLast(value);
  return value ?? last;
}
