import { useCallback, useState } from 'react';
import { Keyboard } from 'react-native';
import type { FormScrollRequest } from '@/ui/forms/KeyboardForm';

/** Scrolls a field of the form into view. `target` is the `id` of its `KeyboardFormAnchor`. */
export function useRegistrationFormFocus() {
  const [scrollRequest, setScrollRequest] = useState<FormScrollRequest>();

  const focusRegistrationField = useCallback((target: string) => {
    Keyboard.dismiss();
    setScrollRequest((last) => ({ target, requestId: (last?.requestId ?? 0) + 1 }));
  }, []);
  return { scrollRequest, focusRegistrationField };
}
