import { useLayoutEffect, useRef } from 'react';

/** Lets handlers that are created only once use the latest props. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
