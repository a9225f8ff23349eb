import { failOrHang, testSetting } from './testDevice';

async function read<T>(answer: () => T): Promise<T> {
  await failOrHang(testSetting('storageReads'));
  return answer();
}

async function write(change: () => void): Promise<void> {
  await failOrHang(testSetting('storageWrites'));
  change();
}

const put = (key: string, value: string | null) =>
  value === null ? localStorage.removeItem(key) : localStorage.setItem(key, value);

/** Under the same keys as on the phone. A full store rejects. */
export const storage = {
  get: (key: string) => read(() => localStorage.getItem(key)),
  set: (key: string, value: string) => write(() => put(key, value)),
  remove: (key: string) => write(() => put(key, null)),

  getMany: (keys: string[]) =>
    read((): Record<string, string | null> => Object.fromEntries(keys.map((key) => [key, localStorage.getItem(key)]))),

  setMany: (values: Record<string, string>) =>
    write(() => {
      const before = Object.keys(values).map((key) => [key, localStorage.getItem(key)] as const);
      try {
        for (const [key, value] of Object.entries(values)) put(key, value);
      } catch (error) {
        for (const [key] of before) put(key, null); // makes the room that the old values need
        for (const [key, value] of before) put(key, value);
        throw error;
      }
    }),

  removeMany: (keys: string[]) =>
    write(() => {
      for (const key of keys) put(key, null);
    }),
};
