import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { RiderApplyScreen } from './RiderApplyScreen';

const Stack = createNativeStackNavigator<Record<string, { phone?: string } | undefined>>();
const PhoneEntry = ({ route }: { route: { params?: { phone?: string } } }) => (
  <Text>Nhập số {route.params?.phone}</Text>
);

test('a form that was opened without a number asks for it, and the way back leads to the phone entry', async () => {
  await render(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="RiderApply" component={RiderApplyScreen as never} />
        <Stack.Screen name="RegistrationPhone" component={PhoneEntry as never} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  const phone = await screen.findByLabelText('Số điện thoại');
  for (const typed of ['+84 901 234 567', '09012345678']) {
    await fireEvent.changeText(phone, typed);
    expect(phone.props.value).toBe('0901234567'); // a digit too many is not taken
  }
  await fireEvent.press(screen.getByRole('button', { name: 'Đăng nhập' }));
  expect(await screen.findByText('Nhập số 0901234567')).toBeTruthy();
});
