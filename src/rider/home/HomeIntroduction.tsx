import { useIsFocused } from '@react-navigation/native';
import { useContext } from 'react';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { StartupScreenLayout } from '@/core/screen/startupLayout';

const DevicePermissionIntro = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/maps/permissionIntroduction/DevicePermissionIntro')).DevicePermissionIntro;
});

/** Explains the phone's permissions on the home. Loaded only after the home is on screen. */
export function HomeIntroduction({ enabled }: { enabled: boolean }) {
  const isStarting = useContext(StartupScreenLayout) !== null;
  const isFocused = useIsFocused();
  return isStarting ? null : <DevicePermissionIntro role="rider" focused={isFocused} enabled={enabled} />;
}
