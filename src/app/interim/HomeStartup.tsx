import type { ViewProps } from 'react-native';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { useAuthStore } from '@/core/session/authStore';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';

/** Around a home. The check for updates covers a rider's first screen; a driver's waits for the vehicle to be known. */
export function HomeStartup(view: Pick<ViewProps, 'style' | 'children'>) {
  const role = useAuthStore((state) => state.role);
  const { clearedAudience } = useAppUpdateEntry();
  return <FirstScreenView ready={role === 'driver' || clearedAudience === 'rider'} {...view} />;
}
