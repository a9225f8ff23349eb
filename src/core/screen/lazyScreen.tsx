import { type ComponentType, useEffect, useState } from 'react';

export type LazyScreen<Props extends object> = ComponentType<Props> & {
  /** Loads the code ahead of the first visit. Never fails: the visit itself tries again. */
  preload(): Promise<void>;
};

/**
 * A screen whose code is loaded on first use:
 * `lazyScreen(() => import('@/rider/screens').then(screens => screens.BookingScreen))`.
 * Not `React.lazy`: its Suspense holds every new screen back by 300 ms.
 */
export function lazyScreen<Props extends object>(load: () => Promise<ComponentType<Props>>): LazyScreen<Props> {
  let Loaded: ComponentType<Props> | undefined;
  let loading: Promise<void> | undefined;

  const loadOnce = () => {
    loading ??= load().then(
      (screen) => {
        Loaded = screen;
      },
      (error) => {
        loading = undefined;
        throw error;
      },
    );
    return loading;
  };

  // biome-ignore lint/correctness/noComponentHookFactories: called at the top of a module, once per route
  function Screen(props: Props) {
    const [, redraw] = useState(false);
    const [failure, setFailure] = useState<{ error: unknown }>();
    const missing = !Loaded;

    useEffect(() => {
      if (!missing) return;
      let left = false;
      loadOnce().then(
        () => left || redraw(true),
        (error) => left || setFailure({ error }),
      );
      return () => {
        left = true;
      };
    }, [missing]);

    if (failure) throw failure.error; // a screen that cannot start is for the error boundary
    return Loaded ? <Loaded {...props} /> : null;
  }

  return Object.assign(Screen, { preload: () => loadOnce().catch(() => {}) });
}
