import { useEffect, useLayoutEffect } from 'react';
import { Keyboard } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { blockPermissionIntroduction } from '@/core/permissions/introductionBlockers';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useSplash } from '../startup/SplashLayer';
import { useUpdateCheck } from './useUpdateCheck';

const UpdateCover = lazyScreen(() => import('./UpdateCover').then((file) => file.UpdateCover));

/** A check that takes this long may outlast the splash. The cover must then be there at once, or the home flashes up. */
const SLOW_CHECK_MS = 3_000;

interface AppUpdateGateOverlayProps {
  /** A rider or a driver is signed in. */
  authenticated: boolean;
  role: UserRole;
  /** While the app starts: whether the card is on screen. */
  onRequiredLayout?: (drawn: boolean) => void;
}

/** Covers the app while the server is asked for the oldest build it still serves, and for good over an older one. */
export function AppUpdateGateOverlay({ authenticated, role, onRequiredLayout }: AppUpdateGateOverlayProps) {
  const gate = useUpdateCheck(authenticated, role);
  useEffect(() => void afterStartup().then(UpdateCover.preload), []);

  const isBelowSplash = useSplash(({ isUp }) => isUp && gate === 'checking') && onRequiredLayout !== undefined;
  useEffect(() => {
    if (!isBelowSplash) return;
    const timer = setTimeout(UpdateCover.preload, SLOW_CHECK_MS);
    return () => clearTimeout(timer);
  }, [isBelowSplash]);

  if (gate === 'inactive' || gate === 'clear') return null;
  return (
    <>
      <HeldApp />
      {!isBelowSplash && <UpdateCover required={gate === 'required'} onCardDrawn={onRequiredLayout} />}
    </>
  );
}

/** What nobody can use must not answer either. */
function HeldApp() {
  useLayoutEffect(blockPermissionIntroduction, []);
  useLayoutEffect(Keyboard.dismiss, []);
  useEffect(() => onHardwareBack(() => true), []);
  return null;
}
