import { failOrHang, onTestReset, testSetting } from './testDevice';

const texts = new Map<string, string>();
onTestReset(() => texts.clear());

/** In memory. `testDevice.set('storageWrites', 'hang')` */
export const storage = {
  get: (key: string) => read(() => texts.get(key) ?? null),
  set: (key: string, value: string) => write(() => void texts.set(key, value)),
  remove: (key: string) => write(() => void texts.delete(key)),
  getMany: (keys: string[]) => read(() => Object.fromEntries(keys.map((key) => [key, texts.get(key) ?? null]))),
  setMany: (values: Record<string, string>) =>
    write(() => {
      for (const [key, value] of Object.entries(values)) texts.set(key, value);
    }),
  removeMany: (keys: string[]) =>
    write(() => {
      for (const key of keys) texts.delete(key);
    }),
};

async function read<T>(answer: () => T): Promise<T> {
  await failOrHang(testSetting('storageReads'));
  return answer();
}

async function write(change: () => void): Promise<void> {
  await failOrHang(testSetting('storageWrites'));
  change();
}
