import * as SecureStore from 'expo-secure-store';
import { type SecretKey, vaultKey } from './secretKeys';
import { type SecretVault, withSpare } from './spareVault';
import { withinStorageLimit } from './storageLimit';

/** Each `keychainService` has its own key in the key store. Without one, the package's default is used. */
function vaultOf(keychainService?: string): SecretVault {
  const options: SecureStore.SecureStoreOptions = {
    ...(keychainService && { keychainService }),
    keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK, // The location task reads the token while the phone is locked.
  };
  return {
    read: (key) => SecureStore.getItemAsync(key, options),
    write: (key, value) => SecureStore.setItemAsync(key, value, options),
    remove: (key) => SecureStore.deleteItemAsync(key, options),
  };
}

const vault = withSpare(vaultOf(), vaultOf('spare'));

/** The app's secrets, in the phone's key store. A secret that can no longer be decrypted counts as missing. */
export const secureStorage = {
  get: (name: SecretKey): Promise<string | null> => withinStorageLimit(vault.read(vaultKey(name))),
  set: (name: SecretKey, value: string): Promise<void> => withinStorageLimit(vault.write(vaultKey(name), value)),
  remove: (name: SecretKey): Promise<void> => withinStorageLimit(vault.remove(vaultKey(name))),
};
