/** The phone's key store. All its entries are encrypted with one key. */
export interface SecretVault {
  read(key: string): Promise<string | null>;
  write(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

/**
 * Some phones damage a key of their key store for good: its entries can be neither read nor replaced. They count as
 * missing, and new values go to the spare vault, which has its own key. If the whole key store fails, so does the call.
 */
export function withSpare(main: SecretVault, spare: SecretVault): SecretVault {
  const readMain = async (key: string) => {
    try {
      return await main.read(key);
    } catch {
      await spare.write('check', 'works'); // Fails if the whole key store does not work.
      return main.read(key).catch(() => null); // After a short fault, the second try succeeds.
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
      await spare.remove(key); // Must come first: otherwise an older value could come back.
      await main.remove(key);
    },
  };
}
