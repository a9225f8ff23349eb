import { useIsFocused } from '@react-navigation/native';
import { type ComponentRef, type RefObject, useContext, useEffect, useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { useAppActive } from '@/core/screen/useAppActive';
import { afterInteractions } from '@/platform/interactions';
import { focusedInput } from '@/ui/forms/focusedInput';

interface CodeInput {
  digits: string;
  disabled: boolean;
  /** Focus when the input is shown. */
  autoFocus: boolean;
  /** Focus again when the entry was emptied. */
  refocusOnClear: boolean;
}

/**
 * Focuses the input when the user is expected to type. While the input is disabled or the splash is shown, the focus
 * waits. While the user is on another screen or in another app, a request for the focus is dropped, except for the
 * first focus.
 */
export function useCodeInputFocus(
  input: RefObject<ComponentRef<typeof TextInput> | null>,
  { digits, disabled, autoFocus, refocusOnClear }: CodeInput,
) {
  const wishes = useRef({ onShow: autoFocus, afterClear: false, asked: false });
  const previous = useRef({ digits, autoFocus });
  const [requests, setRequests] = useState(0);
  const isWithUser = useIsFocused();
  const isAppActive = useAppActive();
  const isStartingUp = useContext(StartupScreenLayout) !== null;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each request counts
  useEffect(() => {
    const wish = wishes.current;
    if (autoFocus !== previous.current.autoFocus) wish.onShow = autoFocus;
    if (refocusOnClear && previous.current.digits && !digits) wish.afterClear = true;
    previous.current = { digits, autoFocus };

    if (!isWithUser || !isAppActive) {
      wish.afterClear = false;
      wish.asked = false;
      return;
    }
    const isWanted = wish.asked || wish.onShow || (wish.afterClear && !digits);
    if (!isWanted || isStartingUp || disabled) return;

    const focusedBefore = focusedInput();
    return afterInteractions(() => {
      wishes.current = { onShow: false, afterClear: false, asked: false };
      const focused = focusedInput();
      if (!focused || focused === focusedBefore) input.current?.focus(); // otherwise the user has chosen another field
    });
  }, [input, digits, disabled, autoFocus, refocusOnClear, requests, isWithUser, isAppActive, isStartingUp]);

  return {
    focusOnShow: autoFocus && !disabled && !isStartingUp,
    focus() {
      wishes.current.asked = true;
      setRequests((count) => count + 1);
    },
  };
}
