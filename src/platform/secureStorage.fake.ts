import { onTestReset } from './testDevice';
import { createTextStore, memoryPlace } from './textStore';

const secrets = new Map<string, string>();
onTestReset(() => secrets.clear());

/** In memory. `testDevice.set('secureStorageReads', 'fail')` */
export const secureStorage = createTextStore(memoryPlace(secrets), 'secureStorageReads', 'secureStorageWrites');
