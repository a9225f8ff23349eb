import { type ComponentType, type FunctionComponent, useEffect, useState } from 'react';
import { logWarning } from '@/platform/log';

const RETRY_MS = 2_000;

export type LazyScreen<Props extends object> = FunctionComponent<Props> & {
  /** Loads the code ahead of the first visit. Never fails: the visit itself tries again. */
  preload(): Promise<void>;
};

/** A file's components, each under its own name. */
type LazyScreens<File> = {
  readonly [Name in keyof File]: File[Name] extends ComponentType<infer Props extends object>
    ? LazyScreen<Props>
    : never;
};

/**
 * The screens of a feature, whose code is loaded on the first visit of one of them:
 *
 *     const account = lazyScreens(() => import('@/account/screens'));
 *     RiderWallet: { component: account.WalletScreen },
 */
export function lazyScreens<File extends object>(load: () => Promise<File>): LazyScreens<File> {
  const screens = new Map<PropertyKey, unknown>(); // each route keeps its component: a new one would mount the screen again

  const screenNamed = (_: object, name: PropertyKey) => {
    if (!screens.has(name)) {
      screens.set(
        name,
        lazyScreen(async () => (await load())[name as keyof File] as ComponentType<object>),
      );
    }
    return screens.get(name);
  };
  return new Proxy({}, { get: screenNamed }) as LazyScreens<File>; // until the file is loaded, only the types know its names
}

/**
 * One component whose code is loaded when it is first drawn. Not `React.lazy`, because its Suspense delays every new
 * screen by 300 ms.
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
    const missing = !Loaded;

    useEffect(() => {
      if (!missing) return;
      let left = false;
      let nextTry: ReturnType<typeof setTimeout>;
      const show = () =>
        loadOnce().then(
          () => left || redraw(true),
          (error) => {
            if (left) return;
            logWarning('screen', 'Không tải được mã màn hình', error);
            nextTry = setTimeout(show, RETRY_MS); // in a browser the connection may be lost; the user can still go back
          },
        );
      void show();
      return () => {
        left = true;
        clearTimeout(nextTry);
      };
    }, [missing]);

    return Loaded ? <Loaded {...props} /> : null;
  }

  return Object.assign(Screen, { preload: () => loadOnce().catch(() => {}) });
}
