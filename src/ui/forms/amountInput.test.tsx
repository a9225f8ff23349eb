import { afterEach, expect, jest, test } from '@jest/globals';
import { act, render, screen } from '@testing-library/react-native';
import { useLayoutEffect, useState } from 'react';
import { TextInput, type TextInputProps } from 'react-native';
import { AmountInput } from './AmountInput';

const mockSelected: TextInputProps['selection'][] = [];

/** Selects what it is drawn with, as the phone's field does. */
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

/** A phone tells of a text and of the cursor in it before anything is drawn. */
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

test('on a phone, the cursor stays behind the digit typed into an amount, and a tap afterwards selects all of it', async () => {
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

test('a digit is corrected where the cursor was moved to without a tap', async () => {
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
