import { View, type ViewProps } from 'react-native';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';

interface Props extends Omit<ViewProps, 'onLayout'> {
  /** False: drawn, but still waiting for its content. */
  ready?: boolean;
}

/** Around a first screen: from here start-up learns that it stands. The children are not drawn again for that. */
export function FirstScreenView({ ready, ...view }: Props) {
  return <View {...view} onLayout={useStartupScreenLayout(ready)} />;
}
