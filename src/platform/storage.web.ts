import { createTextStore } from './textStore';

/** Uses the same keys as on phones. Rejects if the browser's storage is full. */
export const storage = createTextStore(localStorage, 'storageReads', 'storageWrites');
