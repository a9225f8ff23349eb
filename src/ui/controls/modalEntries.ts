import { createContext, useContext, useState } from 'react';

/** What was entered in the modal around, by name. Empty once the modal is closed. */
export const ModalEntries = createContext<Map<string, unknown> | null>(null);

/**
 * Like `useState`, for what the user enters in a modal. A hidden modal takes its content down; this value is still there
 * when the modal comes back. Within one modal each name is used once.
 */
export function useModalEntry<Value>(name: string, first: () => Value): [Value, (value: Value) => void] {
  const entries = useContext(ModalEntries);
  const [value, setValue] = useState(() => (entries?.has(name) ? (entries.get(name) as Value) : first()));
  const enter = (next: Value) => {
    entries?.set(name, next);
    setValue(next);
  };
  return [value, enter];
}
