import { useLayoutEffect, useRef } from 'react';

/** Lets handlers that are made only once call the newest properties. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
