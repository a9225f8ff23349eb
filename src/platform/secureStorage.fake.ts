import { onTestReset } from './testDevice';
import { createTextStore, memoryPlace } from './textStore';

const secrets = new Map<string, string>();
onTestReset(() => secrets.clear());

/** Keeps secrets in memory. Tests can make it fail: `testDevice.set('secureStorageReads', 'fail')`. */
export const secureStorage = createTextStore(memoryPlace(secrets), 'secureStorageReads', 'secureStorageWrites');
