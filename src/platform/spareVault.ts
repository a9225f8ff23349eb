/** The phone's key store, with one key for all that lies in it. */
export interface SecretVault {
  read(key: string): Promise<string | null>;
  write(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

/**
 * Some phones damage a key of their key store for good: what lies under it can be neither read nor replaced. That counts as
 * absent then, and is written anew into the spare vault, which has a key of its own. A key store that does not work at
 * all fails.
 */
export function withSpare(main: SecretVault, spare: SecretVault): SecretVault {
  const readMain = async (key: string) => {
    try {
      return await main.read(key);
    } catch {
      await spare.write('check', 'works'); // fails together with the key store
      return main.read(key).catch(() => null); // a short fault has passed by now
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
