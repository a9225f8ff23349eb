import { type ComponentRef, useLayoutEffect, useRef } from 'react';
import { View, type ViewProps } from 'react-native';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { layoutAtOnce } from '@/platform/layoutAtOnce';

interface Props extends Omit<ViewProps, 'onLayout'> {
  /** False: drawn, but still waiting for its content. */
  ready?: boolean;
}

/** Around a first screen: from here start-up learns that it stands. The children are not drawn again for that. */
export function FirstScreenView({ ready, ...view }: Props) {
  const page = useRef<ComponentRef<typeof View>>(null);
  const onLayout = useStartupScreenLayout(ready);
  useLayoutEffect(() => {
    if (onLayout) layoutAtOnce(page.current, onLayout);
  }, [onLayout]);
  return <View {...view} ref={page} onLayout={onLayout} />;
}
