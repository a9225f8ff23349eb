/*
 * Decides whether the signed-in account can be signed out now or must get a PIN first. check reads
 * the PIN status: with a PIN it goes on to finishSignOut, without one the status becomes
 * 'withoutPin', and a failure makes it 'unknown'. submit saves the chosen PIN and ends in the same
 * finishSignOut. Both go through one action and do nothing while it is running.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { hooks } from '@/core/hooks';
import { useAuthAction } from '@/core/screen/useAuthAction';
import type { ScreenNavigation, Visit } from '@/core/screen/visit';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { authService } from '@/core/signIn/authService';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { useStepAlerts } from '../useStepAlerts';
import { useNewPin } from './NewPinStep';

/**
 * Signs out an account that may have no PIN yet. Without a PIN nobody could sign in again, so the user sets one first.
 * The server is asked again on every return to the screen, because the PIN may have been set elsewhere.
 */
export function useInitialPin(navigation: ScreenNavigation, role: UserRole, signOutRequested: boolean) {
  // Fixed on entering. If another account takes over the session, isValid turns false, and neither
  // check nor submit acts on the newcomer.
  const [account] = useState(() => signedInAccount(useAuthStore.getState()));
  const isOnAccount = useAuthStore(
    (state) => account !== null && signedInAccount(state) === account && state.profile?.role === role,
  );
  const isValid = signOutRequested && isOnAccount;
  const { busy, run, isRunning } = useAuthAction(`${account}`, navigation);
  const alerts = useStepAlerts(navigation, 'Chưa hoàn tất đăng xuất', account);
  const [status, setStatus] = useState<'checking' | 'withoutPin' | 'unknown'>('checking');
  const newPin = useNewPin();

  // The profile is updated first, so that it no longer demands a PIN. The visit is checked again
  // after that wait, because a user who has left meanwhile must not be signed out. For a driver,
  // dispatch stops while the session still exists.
  const finishSignOut = async (isCurrent: Visit['isCurrent']) => {
    const { syncProfile, signOut } = useAuthStore.getState();
    if (!account || !isCurrent()) return;
    await syncProfile({ id: account, role, requiresInitialPin: false });
    if (!isCurrent()) return;
    if (role === 'driver') hooks.stopDispatch();
    await signOut();
  };

  const check = async () => {
    if (!isValid || isRunning()) return;
    setStatus('checking');
    newPin.clear();
    const { isCurrent } = alerts.step();
    try {
      const outcome = await run('check', async (signal) => {
        const { hasPin } = await (role === 'driver' ? authService.driverPinStatus : authService.riderPinStatus)(signal);
        // Signing out inside the action keeps the screen busy until it is finished.
        if (hasPin) await finishSignOut(isCurrent);
        return hasPin;
      });
      // Only an explicit false opens the PIN form. A run without an outcome leaves the status as
      // it is.
      if (outcome?.value === false) setStatus('withoutPin');
    } catch (error) {
      if (!isCurrent()) return;
      setStatus('unknown');
      alerts.show(extractFormError(error, 'Chưa kiểm tra được mật khẩu. Vui lòng thử lại.'), isCurrent);
    }
  };

  // check is a new function on each render. Reading it through the ref gives the focus effect the
  // current one without subscribing again.
  const latestCheck = useLatest(check);
  useFocusEffect(
    useCallback(() => {
      void latestCheck.current();
      return onAppState((state) => {
        if (state === 'active') void latestCheck.current();
      });
    }, [latestCheck]),
  );

  const submit = async () => {
    // The PIN is checked last, so its errors do not appear while an action is running.
    if (!isValid || isRunning() || !newPin.check()) return;
    const { isCurrent } = alerts.step();
    const save = role === 'driver' ? authService.createInitialDriverPin : authService.createInitialRiderPin;
    try {
      await run('save', async (signal) => {
        await save(newPin.pin, signal);
        await finishSignOut(isCurrent);
      });
    } catch (error) {
      alerts.show(extractFormError(error, 'Chưa lưu được mật khẩu. Vui lòng thử lại.'), isCurrent);
    }
  };

  return { isValid, status, newPin, isBusy: busy !== null, isSaving: busy === 'save', isRunning, check, submit };
}
