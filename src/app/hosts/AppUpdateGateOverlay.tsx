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

/** A slower check may outlast the splash. The cover is then loaded in advance: otherwise the home would flash up. */
const SLOW_CHECK_MS = 3_000;

interface AppUpdateGateOverlayProps {
  authenticated: boolean;
  role: UserRole;
  /** Set while the app starts. Called when the card appears or disappears. */
  onRequiredLayout?: (drawn: boolean) => void;
}

/** Covers the app while the server is asked for the oldest build that it supports. It stays if this build is older. */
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
      <BlockedApp />
      {!isBelowSplash && <UpdateCover required={gate === 'required'} onCardDrawn={onRequiredLayout} />}
    </>
  );
}

/** The covered app must not react to the back button, show permission prompts or keep the keyboard open. */
function BlockedApp() {
  useLayoutEffect(blockPermissionIntroduction, []);
  useLayoutEffect(Keyboard.dismiss, []);
  useEffect(() => onHardwareBack(() => true), []);
  return null;
}
