import type { SecretVault } from './secretParts';

/** A sound key may fail for a moment. The wait is made of readings: a timer would sleep in the background. */
const SHORT_FAULT_MS = 300;

/**
 * Some phones damage a key of their key store for good: what lies under it can be neither read nor replaced. That counts as
 * absent then, and is written anew into the spare vault, which has a key of its own. A key store that does not work at
 * all fails.
 */
export function withSpare(main: SecretVault, spare: SecretVault): SecretVault {
  const readMain = async (key: string) => {
    let failedAt: number | undefined;
    for (;;) {
      try {
        return await main.read(key);
      } catch {
        await spare.write('check', 'works'); // fails together with the key store
        failedAt ??= performance.now();
        if (performance.now() - failedAt > SHORT_FAULT_MS) return null;
      }
    }
  };

  return {
    read: async (key) => (await readMain(key)) ?? spare.read(key),

    async write(key, value) {
      try {
        await main.write(key, value);
      } catch {
        await spare.write(key, value);
        return main.remove(key);
      }
      await spare.remove(key);
    },

    async remove(key) {
      await spare.remove(key); // first, or an older value could come back
      await main.remove(key);
    },
  };
}
