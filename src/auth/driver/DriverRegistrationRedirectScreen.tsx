/*
 * Decides where a driver's registration continues and replaces itself with that screen. An invalid
 * number leads back to entering the phone, a registration already begun leads to the form, and any
 * other number leads to the code. The decision runs whenever the screen has focus. If the stored
 * data can't be read, the screen stays, shows the failure and waits for a retry.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { readDriverRegistrationAttempt } from '@/core/signIn/driverRegistrationAttempt';
import { readRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import type { AuthScreenProps } from '../authNavigation';
import { RegistrationEntryLayout } from '../entry/RegistrationEntryLayout';
import { useStepAlerts } from '../useStepAlerts';

/** Opens the step at which the registration of a phone number goes on. */
export function DriverRegistrationRedirectScreen({ navigation, route }: AuthScreenProps<'DriverApply'>) {
  const phone = route.params?.phone?.trim() ?? '';
  const alerts = useStepAlerts(navigation, 'Chưa mở được đăng ký');
  const [hasFailed, setFailed] = useState(false);

  // `useCallback` keeps the effect from starting again on every render; it reruns on focus or when
  // one of the listed values changes.
  useFocusEffect(
    useCallback(() => {
      // After a failure nothing runs by itself. The retry sets `hasFailed` to false, which changes
      // the callback and so starts the reading again.
      if (hasFailed) return;
      // `replace` takes this screen out of the stack, so going back from the next one doesn't land
      // here and redirect again.
      if (!isValidAuthPhone(phone)) return navigation.replace('RegistrationPhone');
      // Cleared when the screen loses focus or closes. A read that finishes later then neither
      // navigates nor shows an alert.
      let isHere = true;
      const goOn = (begun: boolean) => {
        if (!isHere) return;
        if (begun) navigation.replace('DriverRegisterCategory', { phone });
        else navigation.replace('RegistrationPhoneOtp', { phone, returnToRegistration: true });
      };
      const explain = () => {
        if (!isHere) return;
        setFailed(true);
        void alerts.show('Chưa đọc được đăng ký đang lưu. Thử lại để tiếp tục.');
      };
      hasBegun(phone).then(goOn, explain);
      return () => {
        isHere = false;
      };
    }, [navigation, phone, hasFailed, alerts]),
  );

  return (
    <RegistrationEntryLayout title="Đăng ký tài xế" registrationSupport onBack={() => navigation.goBack()}>
      <LoadingOrFailed failed={hasFailed} onRetry={() => setFailed(false)} />
    </RegistrationEntryLayout>
  );
}

/** Whether this phone has an application for the number, or a proof that the number belongs to the driver. */
async function hasBegun(phone: string): Promise<boolean> {
  // A stored attempt is enough, and the proof matters only without one. A failed read rejects and
  // is shown as a failure, not taken for 'not begun'.
  const attempt = await readDriverRegistrationAttempt(phone);
  return Boolean(attempt || readRegistrationPhoneProof('driver', phone));
}
