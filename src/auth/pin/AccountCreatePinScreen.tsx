/*
 * Lets a rider or driver create a first PIN on the way to signing out. The two role wrappers turn
 * the route's intent into `signOutRequested` and say where to go when it is absent. The shared
 * screen takes its state and actions from `useInitialPin`, showing the PIN form for `withoutPin`
 * and a loading or failed view for other statuses.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import type { DriverRoutes, RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { useLatest } from '@/platform/useLatest';
import { Button } from '@/ui/controls/Button';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { AuthScreenShell } from '../code/AuthScreenShell';
import { NewPinStep } from './NewPinStep';
import { useInitialPin } from './useInitialPin';

export function RiderCreatePinScreen({ navigation, route }: NativeStackScreenProps<RiderRoutes, 'RiderCreatePin'>) {
  return (
    <AccountCreatePinScreen
      navigation={navigation}
      accountRole="rider"
      signOutRequested={route.params?.intent === 'firstSignOut'}
      onInvalidEntry={() => navigation.replace('RiderTabs')}
    />
  );
}

export function DriverCreatePinScreen({ navigation, route }: NativeStackScreenProps<DriverRoutes, 'DriverCreatePin'>) {
  const showHome = () => {
    // The profile is read at the moment of leaving, without subscribing the screen to the store. A
    // missing profile counts as not pending and leads to `DriverSelfieGate`.
    const { profile } = useAuthStore.getState();
    navigation.replace(profile?.driverOnboardingPending ? 'DriverDashboard' : 'DriverSelfieGate');
  };
  return (
    <AccountCreatePinScreen
      navigation={navigation}
      accountRole="driver"
      signOutRequested={route.params?.intent === 'firstSignOut'}
      onInvalidEntry={showHome}
    />
  );
}

interface AccountCreatePinScreenProps {
  navigation: Parameters<typeof useInitialPin>[0] & { goBack(): void };
  accountRole: UserRole;
  /** The user wants to sign out. Without that, the screen is left at once. */
  signOutRequested: boolean;
  onInvalidEntry: () => void;
}

/** Gives an account its first PIN and then signs it out. */
export function AccountCreatePinScreen({
  navigation,
  accountRole,
  signOutRequested,
  onInvalidEntry,
}: AccountCreatePinScreenProps) {
  const { isValid, status, newPin, isBusy, isSaving, isRunning, check, submit } = useInitialPin(
    navigation,
    accountRole,
    signOutRequested,
  );
  // The wrappers pass a new function on each render. The ref keeps it out of the effect's
  // dependencies, so a rerender does not navigate again.
  const latestInvalidEntry = useLatest(onInvalidEntry);

  useEffect(() => {
    if (!signOutRequested) latestInvalidEntry.current();
  }, [signOutRequested, latestInvalidEntry]);

  const goBack = () => {
    // `isRunning` is asked at the press itself, so the answer does not depend on what the last
    // render showed.
    if (!isRunning()) navigation.goBack();
  };

  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (!isValid) return null;
  // With any other status the form is absent; of those, `unknown` counts as failed and offers
  // `check` as the retry.
  const isWithoutPin = status === 'withoutPin';
  return (
    <AuthScreenShell
      title={isWithoutPin ? 'Tạo mật khẩu' : 'Đăng xuất'}
      subtitle={isWithoutPin ? 'Tạo mật khẩu 6 số để đăng nhập lại sau khi đăng xuất.' : undefined}
      backLabel="Quay lại"
      onBack={goBack}
    >
      {isWithoutPin ? (
        <>
          <NewPinStep newPin={newPin} pinLabel="Mật khẩu mới" confirmationLabel="Xác nhận mật khẩu" disabled={isBusy} />
          <Button modern title={isSaving ? 'Đang lưu…' : 'Lưu và đăng xuất'} disabled={isBusy} onPress={submit} />
        </>
      ) : (
        <LoadingOrFailed failed={status === 'unknown'} onRetry={check} label="Đang kiểm tra mật khẩu" />
      )}
    </AuthScreenShell>
  );
}
