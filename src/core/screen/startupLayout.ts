import { NavigationRouteContext } from '@react-navigation/native';
import { createContext, useCallback, useContext, useLayoutEffect, useRef } from 'react';
import type { LayoutChangeEvent } from 'react-native';

/** "ready": drawn with its content; "layout": drawn, but still waiting for something; null: not drawn any more. */
export type StartupReport = (routeKey: string, state: 'ready' | 'layout' | null) => void;

/** Takes the reports of the first screens while the app starts; null once start-up is complete. */
export const StartupScreenLayout = createContext<StartupReport | null>(null);

/** Whether a laid-out view can be seen. */
export const hasSize = ({ nativeEvent: { layout } }: LayoutChangeEvent) => layout.width > 0 && layout.height > 0;

/** For a first screen: the `onLayout` of its outermost view. It reports to the start-up when the screen is drawn. */
export function useStartupScreenLayout(ready = true): ((event: LayoutChangeEvent) => void) | undefined {
  const report = useContext(StartupScreenLayout);
  const routeKey = useContext(NavigationRouteContext)?.key;
  const isDrawn = useRef(false); // a state would draw the first screen a second time
  const state = ready ? 'ready' : 'layout';

  useLayoutEffect(() => {
    if (!report || !routeKey) return;
    if (isDrawn.current) report(routeKey, state);
    return () => {
      if (isDrawn.current) report(routeKey, null);
    };
  }, [report, routeKey, state]);

  const onLayout = useCallback(
    (event: LayoutChangeEvent) => {
      const drawn = hasSize(event);
      if (drawn === isDrawn.current) return;
      isDrawn.current = drawn;
      if (report && routeKey) report(routeKey, drawn ? state : null);
    },
    [report, routeKey, state],
  );
  return report ? onLayout : undefined;
}
