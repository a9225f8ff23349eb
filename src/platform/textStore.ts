import { withinStorageLimit } from './storageLimit';
import { failOrHang, type testDevice, testSetting } from './testDevice';

type Trouble = Extract<Parameters<typeof testDevice.set>[0], `${string}Reads` | `${string}Writes`>;

/** `localStorage`, or an object in memory with the same three functions. */
export type TextPlace = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

export function memoryPlace(texts: Map<string, string>): TextPlace {
  return {
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
    removeItem: (key) => void texts.delete(key),
  };
}

/** The storage of browsers and unit tests. Tests can make its reads or writes fail or hang. */
export function createTextStore(place: TextPlace, reads: Trouble, writes: Trouble) {
  const read = <T>(answer: () => T): Promise<T> => withinStorageLimit(failOrHang(testSetting(reads)).then(answer));
  const write = (change: () => void): Promise<void> => withinStorageLimit(failOrHang(testSetting(writes)).then(change));
  const put = (key: string, text: string | null) => (text === null ? place.removeItem(key) : place.setItem(key, text));

  return {
    get: (key: string) => read(() => place.getItem(key)),
    set: (key: string, value: string) => write(() => put(key, value)),
    remove: (key: string) => write(() => put(key, null)),

    getMany: (keys: string[]) =>
      read((): Record<string, string | null> => Object.fromEntries(keys.map((key) => [key, place.getItem(key)]))),

    /** Changes all values or none, even if the storage is full. */
    setMany: (values: Record<string, string>) =>
      write(() => {
        const before = Object.keys(values).map((key) => [key, place.getItem(key)] as const);
        try {
          for (const [key, value] of Object.entries(values)) put(key, value);
        } catch (error) {
          for (const [key] of before) put(key, null); // Frees the space that the old values need.
          for (const [key, value] of before) put(key, value);
          throw error;
        }
      }),

    removeMany: (keys: string[]) =>
      write(() => {
        for (const key of keys) put(key, null);
      }),
  };
}
