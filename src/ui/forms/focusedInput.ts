import { TextInput } from 'react-native';

/** The text input that has the focus. In browsers the library has only the older name of this function. */
export function focusedInput(): unknown {
  const inputs = TextInput.State;
  return inputs.currentlyFocusedInput ? inputs.currentlyFocusedInput() : inputs.currentlyFocusedField();
}
