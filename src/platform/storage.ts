import AsyncStorage from '@react-native-async-storage/async-storage';

/** Texts by key, in plain text: secrets belong to `secureStorage`. The calls with several keys are all or nothing. */
export const storage = {
  get: (key: string): Promise<string | null> => AsyncStorage.getItem(key),
  set: (key: string, value: string): Promise<void> => AsyncStorage.setItem(key, value),
  remove: (key: string): Promise<void> => AsyncStorage.removeItem(key),

  async getMany(keys: string[]): Promise<Record<string, string | null>> {
    return Object.fromEntries(await AsyncStorage.multiGet(keys));
  },
  async setMany(values: Record<string, string>): Promise<void> {
    await AsyncStorage.multiSet(Object.entries(values));
  },
  async removeMany(keys: string[]): Promise<void> {
    await AsyncStorage.multiRemove(keys);
  },
};
