import * as SecureStore from 'expo-secure-store';
import { type SecretKey, vaultKey } from './secretKeys';
import { type SecretVault, withSpare } from './spareVault';
import { withinStorageLimit } from './storageLimit';

/** Each service of the key store has a key of its own; without a name it is the package's. */
function vaultOf(keychainService?: string): SecretVault {
  const options: SecureStore.SecureStoreOptions = {
    ...(keychainService && { keychainService }),
    keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK, // the location task reads the token while the phone is locked
  };
  return {
    read: (key) => SecureStore.getItemAsync(key, options),
    write: (key, value) => SecureStore.setItemAsync(key, value, options),
    remove: (key) => SecureStore.deleteItemAsync(key, options),
  };
}

const vault = withSpare(vaultOf(), vaultOf('spare'));

/** Secrets of the app, in the phone's key store. What can no longer be decrypted reads as absent. */
export const secureStorage = {
  get: (name: SecretKey): Promise<string | null> => withinStorageLimit(vault.read(vaultKey(name))),
  set: (name: SecretKey, value: string): Promise<void> => withinStorageLimit(vault.write(vaultKey(name), value)),
  remove: (name: SecretKey): Promise<void> => withinStorageLimit(vault.remove(vaultKey(name))),
};
