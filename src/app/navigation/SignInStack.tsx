import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { getLockedAppRole } from '@/core/config/appVariant';
import type { RiderAuthRoutes } from '@/core/screen/routes';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { useAuthStore } from '@/core/session/authStore';
import { Button } from '@/ui/controls/Button';
import { Input } from '@/ui/forms/Input';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

const Stack = createNativeStackNavigator<Pick<RiderAuthRoutes, 'Login'>>();

/** Sign-in with phone number and PIN, for both apps. */
export function SignInStack() {
  return (
    <Stack.Navigator screenOptions={{ headerShown: false }}>
      <Stack.Screen name="Login" component={SignInPage} />
    </Stack.Navigator>
  );
}

function SignInPage() {
  const onLayout = useStartupScreenLayout();
  const { login, loading, error } = useAuthStore();
  const [phone, setPhone] = useState('');
  const [pin, setPin] = useState('');

  return (
    <View onLayout={onLayout} style={styles.page}>
      <BrandLogo size={56} showRole />
      <Input label="Số điện thoại" value={phone} onChangeText={setPhone} keyboardType="phone-pad" />
      <Input label="Mã PIN" value={pin} onChangeText={setPin} keyboardType="number-pad" secureTextEntry />
      {error && <Text style={styles.error}>{error}</Text>}
      <Button modern title="Đăng nhập" loading={loading} onPress={() => login(phone, pin, getLockedAppRole())} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 24, gap: 16, backgroundColor: COLORS.pageBackground },
  error: { ...APP_TEXT.body, color: COLORS.danger },
});
