import { createTextStore } from './textStore';

/** For development only: browsers have no key store, the secrets lie in the open. */
export const secureStorage = createTextStore(localStorage, 'secureStorageReads', 'secureStorageWrites');
