import type { ComponentRef, Ref } from 'react';
import type { TextInput } from 'react-native';
import { Input, type InputProps } from './Input';

type FormFieldProps = Omit<InputProps, 'ref' | 'compact' | 'inlineLabel'> & {
  inputRef?: Ref<ComponentRef<typeof TextInput>>;
};

/** The low field of dense forms, with its label beside it. */
export function FormField({ inputRef, ...input }: FormFieldProps) {
  return <Input {...input} ref={inputRef} compact inlineLabel />;
}
