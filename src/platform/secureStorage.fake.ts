import { failOrHang, onTestReset, testSetting } from './testDevice';

const secrets = new Map<string, string>();
onTestReset(() => secrets.clear());

/** In memory. `testDevice.set('secureStorageReads', 'fail')` */
export const secureStorage = {
  async get(key: string): Promise<string | null> {
    await failOrHang(testSetting('secureStorageReads'));
    return secrets.get(key) ?? null;
  },
  async set(key: string, value: string): Promise<void> {
    await failOrHang(testSetting('secureStorageWrites'));
    secrets.set(key, value);
  },
  async remove(key: string): Promise<void> {
    await failOrHang(testSetting('secureStorageWrites'));
    secrets.delete(key);
  },
};
