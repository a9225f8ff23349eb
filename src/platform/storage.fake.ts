import { onTestReset } from './testDevice';
import { createTextStore, memoryPlace } from './textStore';

const texts = new Map<string, string>();
onTestReset(() => texts.clear());

/** Keeps texts in memory. Tests can make it hang: `testDevice.set('storageWrites', 'hang')`. */
export const storage = createTextStore(memoryPlace(texts), 'storageReads', 'storageWrites');
