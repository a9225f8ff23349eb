import { failOrHang, testSetting } from './testDevice';

/** For development only: browsers have no key store, the secrets lie in the open. */
export const secureStorage = {
  async get(key: string): Promise<string | null> {
    await failOrHang(testSetting('secureStorageReads'));
    return localStorage.getItem(key);
  },
  async set(key: string, value: string): Promise<void> {
    await failOrHang(testSetting('secureStorageWrites'));
    localStorage.setItem(key, value);
  },
  async remove(key: string): Promise<void> {
    await failOrHang(testSetting('secureStorageWrites'));
    localStorage.removeItem(key);
  },
};
