import { useIsFocused } from '@react-navigation/native';
import { type ComponentRef, type RefObject, useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import { afterStartup } from '@/core/popups/queuedAlert';
import { appState, onAppState } from '@/platform/appState';
import { afterInteractions } from '@/platform/interactions';
import { focusedInput } from './focusedInput';

type TextInputInstance = ComponentRef<typeof TextInput>;

/** Puts the cursor into a screen's first input: once for each step, and again when the user comes back. */
export function useEntryInputFocus(enabled: boolean, step = 'entry'): RefObject<TextInputInstance | null> {
  const input = useRef<TextInputInstance>(null);
  const done = useRef(false);
  const onShow = useIsFocused();

  // biome-ignore lint/correctness/useExhaustiveDependencies: each step and each visit begins anew
  useEffect(() => {
    done.current = false;
  }, [step, onShow]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step has an input of its own
  useEffect(() => {
    if (!enabled || !onShow) return;
    let left = false;
    let cancel = () => {};
    let unsubscribe = () => {};

    const schedule = () => {
      if (done.current) return;
      cancel();
      const focusedBefore = focusedInput();
      cancel = afterInteractions(() => {
        if (!input.current || appState() !== 'active') return;
        done.current = true;
        const focused = focusedInput();
        if (!focused || focused === focusedBefore) input.current.focus(); // if not, the user has chosen another field
      });
    };

    const begin = () => {
      if (left) return;
      schedule();
      unsubscribe = onAppState((state) => {
        if (state === 'active') schedule();
      });
    };
    void afterStartup().then(begin); // no state for this: it would render the whole form again
    return () => {
      left = true;
      cancel();
      unsubscribe();
    };
  }, [enabled, onShow, step]);

  return input;
}
