import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { hooks } from '@/core/hooks';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { DriverRoutes, RiderRoutes } from '@/core/screen/routes';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { type OwnVisit, startVisit, type Visit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { authService } from '@/core/signIn/authService';
import { onAppState } from '@/platform/appState';
import { isConfirmed } from './isConfirmed';

const SIGN_OUT_QUESTION = { title: 'Đăng xuất', text: 'Bạn có muốn đăng xuất?', no: 'Huỷ', yes: 'Đăng xuất' };

/**
 * Signs out from an account's page, after a question. A user without a PIN sets one first, because they need it to sign
 * in again.
 */
export function useAccountSignOut(role: UserRole) {
  const navigation = useNavigation<NavigationProp<RiderRoutes & DriverRoutes>>();
  const beginOnPage = useFocusedRequestScope(role);
  const running = useRef<OwnVisit>(null);
  const [step, setStep] = useState<'idle' | 'asking' | 'signingOut'>('idle');

  const end = useCallback(() => {
    running.current?.end();
    running.current = null;
    setStep('idle');
  }, []);

  useFocusEffect(
    useCallback(() => {
      const stopWatchingApp = onAppState((state) => {
        if (state === 'background') end();
      });
      return () => {
        stopWatchingApp();
        end();
      };
    }, [end]),
  );

  const signOut = async (profile: UserProfile, { signal, isCurrent }: Visit) => {
    if (mayLackPin(profile)) {
      const { hasPin } = await (role === 'driver' ? authService.driverPinStatus : authService.riderPinStatus)(signal);
      if (!isCurrent()) return;
      if (!hasPin) {
        navigation.navigate(role === 'driver' ? 'DriverCreatePin' : 'RiderCreatePin', { intent: 'firstSignOut' });
        return;
      }
    }
    if (role === 'driver') hooks.stopDispatch();
    await useAuthStore.getState().signOut();
  };

  const confirmSignOut = async (): Promise<void> => {
    const { profile } = useAuthStore.getState();
    const isOnPage = beginOnPage();
    if (running.current || !isOnPage || !profile?.id || profile.role !== role) return;
    const attempt = startVisit(isOnPage);
    const { isCurrent } = attempt;
    running.current = attempt;
    setStep('asking');
    if (await isConfirmed(SIGN_OUT_QUESTION, isCurrent)) {
      setStep('signingOut');
      try {
        await signOut(profile, attempt);
      } catch {
        if (isCurrent()) setStep('asking');
        await showQueuedAlert('Chưa đăng xuất được', 'Vui lòng thử lại.', { isCurrent });
      }
    }
    if (running.current === attempt) end();
  };

  return { busy: step !== 'idle', signingOut: step === 'signingOut', confirmSignOut };
}

/** A driver's profile always says if the PIN is missing. A rider's may say nothing: then the server is asked. */
const mayLackPin = ({ role, requiresInitialPin }: UserProfile) =>
  role === 'driver' ? requiresInitialPin === true : requiresInitialPin !== false;
