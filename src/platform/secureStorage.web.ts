import { createTextStore } from './textStore';

/** For development only: browsers have no key store, so secrets are stored in plain text. */
export const secureStorage = createTextStore(localStorage, 'secureStorageReads', 'secureStorageWrites');
