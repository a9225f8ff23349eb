import { TextInput } from 'react-native';

/** The text input that has the focus. The browser's library knows it under the older name only. */
export function focusedInput(): unknown {
  const inputs = TextInput.State;
  return inputs.currentlyFocusedInput ? inputs.currentlyFocusedInput() : inputs.currentlyFocusedField();
}
