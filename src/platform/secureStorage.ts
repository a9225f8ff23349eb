import * as SecureStore from 'expo-secure-store';
import { createSecretStore } from './secretParts';

// The location task reads the token while the phone is locked.
const options: SecureStore.SecureStoreOptions = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

/** Secrets of the app, in the phone's key store. What can no longer be decrypted reads as absent. */
export const secureStorage = createSecretStore({
  read: (key) => SecureStore.getItemAsync(key, options),
  write: (key, value) => SecureStore.setItemAsync(key, value, options),
  remove: (key) => SecureStore.deleteItemAsync(key, options),
});
