/*
 * Opens the rider form without a number in its route, types into the phone field that then
 * appears, and checks that going back hands the typed number to the phone entry.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { openScreen, shownParams } from '@/core/screen/testScreen';
import { RiderApplyScreen } from './RiderApplyScreen';

test('a form that was opened without a number asks for it, and the way back leads to the phone entry', async () => {
  await openScreen('RiderApply', RiderApplyScreen, { leadsTo: ['RegistrationPhone'] });
  const phone = await screen.findByLabelText('Số điện thoại');
  // Both inputs have to end as the same ten digits.
  for (const typed of ['+84 901 234 567', '09012345678']) {
    await fireEvent.changeText(phone, typed);
    expect(phone.props.value).toBe('0901234567'); // the last digit is one too many
  }
  await fireEvent.press(screen.getByRole('button', { name: 'Đăng nhập' }));
  expect(await screen.findByText('RegistrationPhone')).toBeTruthy();
  expect(shownParams()).toMatchObject({ phone: '0901234567' });
});
