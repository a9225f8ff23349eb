import { createTextStore } from './textStore';

/** Under the same keys as on the phone. A full store rejects. */
export const storage = createTextStore(localStorage, 'storageReads', 'storageWrites');
