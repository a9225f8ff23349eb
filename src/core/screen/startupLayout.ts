import { NavigationRouteContext } from '@react-navigation/native';
import { createContext, useCallback, useContext, useEffect, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';

/** "ready": drawn with its content; "layout": drawn, but still waiting for something; null: not drawn any more. */
export type StartupReport = (routeKey: string, state: 'ready' | 'layout' | null) => void;

/** Takes the reports of the first screens while the app starts; null once start-up is complete. */
export const StartupScreenLayout = createContext<StartupReport | null>(null);

/** For a first screen: the layout handler of its outermost view, through which start-up learns that it is drawn. */
export function useStartupScreenLayout(ready = true): ((event: LayoutChangeEvent) => void) | undefined {
  const report = useContext(StartupScreenLayout);
  const routeKey = useContext(NavigationRouteContext)?.key;
  const [drawnRoute, setDrawnRoute] = useState<string>();

  useEffect(() => {
    if (!report || !routeKey || drawnRoute !== routeKey) return;
    report(routeKey, ready ? 'ready' : 'layout');
    return () => report(routeKey, null);
  }, [report, routeKey, drawnRoute, ready]);

  const onLayout = useCallback(
    ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
      setDrawnRoute(layout.width > 0 && layout.height > 0 ? routeKey : undefined);
    },
    [routeKey],
  );
  return report ? onLayout : undefined;
}
