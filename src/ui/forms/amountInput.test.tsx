import { afterEach, expect, jest, test } from '@jest/globals';
import { act, render, screen } from '@testing-library/react-native';
import { useLayoutEffect, useState } from 'react';
import { TextInput, type TextInputProps } from 'react-native';
import { AmountInput } from './AmountInput';

const mockSelected: TextInputProps['selection'][] = [];

/** Records the selections that it is given, as a phone's field applies them. */
function MockInput(props: TextInputProps) {
  useLayoutEffect(() => {
    if (props.selection) mockSelected.push(props.selection);
  }, [props.selection]);
  return <TextInput {...props} aria-label="Số tiền" />;
}

jest.mock('./KeyboardFormTextInput', () => ({ KeyboardFormTextInput: MockInput }));

afterEach(() => void mockSelected.splice(0));

function Fee() {
  const [amount, setAmount] = useState('150000');
  return <AmountInput value={amount} onChangeText={setAmount} />;
}

/** A phone reports a typed text, or a tap if `text` is null, and the cursor before anything is drawn. */
const phoneTells = (text: string | null, cursor: number) =>
  act(async () => {
    const { props } = screen.getByLabelText('Số tiền');
    if (text === null) props.onPress();
    else props.onChangeText(text);
    tellCursor(cursor);
  });

const tellCursor = (cursor: number) =>
  screen
    .getByLabelText('Số tiền')
    .props.onSelectionChange({ nativeEvent: { selection: { start: cursor, end: cursor } } });

test('on a phone the cursor stays behind the typed digit, and a tap afterwards selects the whole amount', async () => {
  await render(<Fee />);
  await phoneTells('1250.000', 2);
  expect(screen.getByLabelText('Số tiền').props.value).toBe('1.250.000');
  expect(mockSelected).toEqual([{ start: 3, end: 3 }]);

  await phoneTells(null, 5);
  expect(mockSelected[1]).toEqual({ start: 0, end: 9 });
  expect(screen.getByLabelText('Số tiền').props.selection).toBeUndefined(); // a second tap sets the cursor
});

test('a digit corrected among equal ones stays where the cursor was', async () => {
  await render(<Fee />);
  await phoneTells(null, 7);
  await phoneTells(null, 2); // the second tap: "15|0.000"
  await phoneTells('1500.000', 3);
  expect(screen.getByLabelText('Số tiền').props.value).toBe('1.500.000');
  await phoneTells('1.50.000', 3);
  expect(screen.getByLabelText('Số tiền').props.value).toBe('150.000');
  expect(mockSelected.slice(1)).toEqual([
    { start: 4, end: 4 }, // "1.50|0.000"
    { start: 2, end: 2 }, // "15|0.000"
  ]);
});

test('after the cursor was moved without a tap, a digit is corrected at its new place', async () => {
  await render(<Fee />);
  await phoneTells('100.000', 7);
  await phoneTells('100.0000', 8);
  for (const cursor of [9, 8, 7, 6, 5, 4, 3]) await act(async () => tellCursor(cursor)); // "1.0|00.000"
  await phoneTells('1.00.000', 2);
  await phoneTells('1500.000', 2);
  expect(screen.getByLabelText('Số tiền').props.value).toBe('1.500.000');
  expect(mockSelected.slice(-2)).toEqual([
    { start: 1, end: 1 }, // "1|00.000"
    { start: 3, end: 3 },
  ]);
});
