import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { useAuthStore } from '@/core/session/authStore';

/** The outermost view of a home, which tells the start-up that it stands. Its children are not drawn again for that. */
export function HomeStartup({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  const role = useAuthStore((state) => state.role);
  const { clearedAudience } = useAppUpdateEntry();
  // The check for updates covers a rider's first screen; a driver's waits for the vehicle to be known.
  const onLayout = useStartupScreenLayout(role === 'driver' || clearedAudience === 'rider');
  return (
    <View onLayout={onLayout} style={style}>
      {children}
    </View>
  );
}
