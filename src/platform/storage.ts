import AsyncStorage from '@react-native-async-storage/async-storage';
import { withinStorageLimit } from './storageLimit';

/**
 * Stores texts in plain text; secrets belong in `secureStorage`. Calls with several keys change all of them or none.
 */
export const storage = {
  get: (key: string): Promise<string | null> => withinStorageLimit(AsyncStorage.getItem(key)),
  set: (key: string, value: string): Promise<void> => withinStorageLimit(AsyncStorage.setItem(key, value)),
  remove: (key: string): Promise<void> => withinStorageLimit(AsyncStorage.removeItem(key)),

  async getMany(keys: string[]): Promise<Record<string, string | null>> {
    return Object.fromEntries(await withinStorageLimit(AsyncStorage.multiGet(keys)));
  },
  setMany: (values: Record<string, string>): Promise<void> =>
    withinStorageLimit(AsyncStorage.multiSet(Object.entries(values))),
  removeMany: (keys: string[]): Promise<void> => withinStorageLimit(AsyncStorage.multiRemove(keys)),
};
