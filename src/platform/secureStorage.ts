import * as SecureStore from 'expo-secure-store';
import { createSecretStore, type SecretVault } from './secretParts';
import { withSpare } from './spareVault';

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

/** Secrets of the app, in the phone's key store. What can no longer be decrypted reads as absent. */
export const secureStorage = createSecretStore(withSpare(vaultOf(), vaultOf('spare')));
