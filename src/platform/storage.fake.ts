import { onTestReset } from './testDevice';
import { createTextStore, memoryPlace } from './textStore';

const texts = new Map<string, string>();
onTestReset(() => texts.clear());

/** In memory. `testDevice.set('storageWrites', 'hang')` */
export const storage = createTextStore(memoryPlace(texts), 'storageReads', 'storageWrites');
