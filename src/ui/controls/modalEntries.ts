import { createContext, useContext, useState } from 'react';

/** What the user has entered in the surrounding modal, by name. Cleared when the modal is closed. */
export const ModalEntries = createContext<Map<string, unknown> | null>(null);

/**
 * Like `useState`, for what the user enters in a modal. The content of a hidden modal is unmounted, but this value is
 * still there when the modal comes back. Each name may be used once in a modal.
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
