import { View, type ViewProps } from 'react-native';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';

interface Props extends Omit<ViewProps, 'onLayout'> {
  /** False while the screen still waits for its content. */
  ready?: boolean;
}

/** Wraps a first screen and tells start-up when it is laid out. The children are not rendered again for that. */
export function FirstScreenView({ ready, ...view }: Props) {
  return <View {...view} onLayout={useStartupScreenLayout(ready)} />;
}
