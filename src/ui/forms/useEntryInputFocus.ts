import { useIsFocused } from '@react-navigation/native';
import { type ComponentRef, type RefObject, useContext, useEffect, useRef } from 'react';
import { TextInput } from 'react-native';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { appState, onAppState } from '@/platform/appState';
import { afterInteractions } from '@/platform/interactions';

type TextInputInstance = ComponentRef<typeof TextInput>;

/** Puts the cursor into a screen's first input: once for each step, and again when the user comes back. */
export function useEntryInputFocus(enabled: boolean, step = 'entry'): RefObject<TextInputInstance | null> {
  const input = useRef<TextInputInstance>(null);
  const done = useRef(false);
  const onShow = useIsFocused();
  const startingUp = useContext(StartupScreenLayout) !== null;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each step and each visit begins anew
  useEffect(() => {
    done.current = false;
  }, [step, onShow]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step has an input of its own
  useEffect(() => {
    if (!enabled || !onShow || startingUp) return;
    let cancel = () => {};

    const schedule = () => {
      if (done.current) return;
      cancel();
      const focusedBefore = focusedInput();
      cancel = afterInteractions(() => {
        if (!input.current || appState() !== 'active') return;
        done.current = true;
        const focused = focusedInput();
        if (!focused || focused === focusedBefore) input.current.focus(); // else the user has chosen another field
      });
    };

    schedule();
    const unsubscribe = onAppState((state) => {
      if (state === 'active') schedule();
    });
    return () => {
      cancel();
      unsubscribe();
    };
  }, [enabled, onShow, startingUp, step]);

  return input;
}

/** The browser's library knows it under the older name only. */
function focusedInput(): unknown {
  const inputs = TextInput.State;
  return inputs.currentlyFocusedInput ? inputs.currentlyFocusedInput() : inputs.currentlyFocusedField();
}
