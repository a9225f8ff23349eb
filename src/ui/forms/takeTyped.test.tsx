import { expect, jest, test } from '@jest/globals';
import { fireEvent, render, screen } from '@testing-library/react-native';
import type { TextInputProps } from 'react-native';
import { CalendarDateInput } from '../pickers/CalendarDateInput';
import { AccountEditTextField } from './AccountEditTextField';
import { Input } from './Input';
import { KeyboardFormTextInput } from './KeyboardFormTextInput';

const FIELDS = {
  Input: (input: TextInputProps) => <Input label="Số" {...input} />,
  KeyboardFormTextInput: (input: TextInputProps) => <KeyboardFormTextInput aria-label="Số" {...input} />,
  AccountEditTextField: (input: TextInputProps) => <AccountEditTextField label="Số" {...input} />,
};

test.each(Object.entries(FIELDS))(
  '%s turns the digits of every keyboard into 0 to 9, if it is for numbers',
  async (_name, Field) => {
    const onChangeText = jest.fn();
    const type = async (input: TextInputProps) => {
      await render(<Field value="" onChangeText={onChangeText} {...input} />);
      await fireEvent.changeText(screen.getByLabelText('Số'), '٠९０1');
      await screen.unmount();
    };
    await type({ keyboardType: 'phone-pad' });
    await type({ inputMode: 'numeric' });
    await type({ keyboardType: 'default' });
    expect(onChangeText.mock.calls).toEqual([['0901'], ['0901'], ['٠९０1']]);
  },
);

test.each(Object.entries(FIELDS))(
  '%s drops invisible characters that were pasted with a name',
  async (_name, Field) => {
    const onChangeText = jest.fn();
    await render(<Field value="" onChangeText={onChangeText} />);
    await fireEvent.changeText(
      screen.getByLabelText('Số'),
      '\ufeffTrần\u00ad Văn\u200b\u200d Hùng\u200c 👨\u200d👩\u200d👧\u2069',
    );
    expect(onChangeText).toHaveBeenCalledWith('Trần Văn Hùng 👨\u200d👩\u200d👧');
  },
);

test('a date accepts the digits of every keyboard, too', async () => {
  const onChangeText = jest.fn();
  await render(<CalendarDateInput label="Ngày sinh" value="15/03/199" onChangeText={onChangeText} />);
  await fireEvent.changeText(screen.getByLabelText('Ngày sinh'), '15/03/199٤');
  expect(onChangeText).toHaveBeenCalledWith('15/03/1994');
});
