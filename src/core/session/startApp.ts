import { jest } from '@jest/globals';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';

type Script = Parameters<typeof import('../api/scriptedServer').scriptServer>[0];

/**
 * For tests: starts the core of the app anew, on a phone that has kept what was stored.
 *
 *     const app = await startApp({ 'POST /auth/login': { data: session } });
 */
export async function startApp(script: Script = {}) {
  jest.resetModules();
  jest.doMock('@/platform/storage', () => ({ storage }));
  jest.doMock('@/platform/secureStorage', () => ({ secureStorage }));
  const { scriptServer } = await import('../api/scriptedServer');
  const { getApiAuthToken } = await import('../api/apiToken');
  const { fillHooks } = await import('../hooks');
  const { useAuthStore } = await import('./authStore');
  return {
    server: scriptServer(script),
    /** The session store: its state now, and its operations. */
    auth: useAuthStore.getState,
    /** The token that the next request would carry. */
    bearer: getApiAuthToken,
    fillHooks,
  };
}

/** Acts as if the process ended after `count` writes: later ones never reach the phone. */
export function endProcessAfterWrites(count: number): void {
  let left = count;
  for (const store of [storage, secureStorage]) {
    for (const operation of ['set', 'remove'] as const) {
      const write = store[operation] as (...values: string[]) => Promise<void>;
      jest.spyOn(store, operation).mockImplementation((...values: string[]) => {
        left -= 1;
        return left >= 0 ? write(...values) : Promise.reject(new Error('The process has ended.'));
      });
    }
  }
}
