import { onTestEvent } from './testDevice';
import type { Unsubscribe } from './types';

const handlers: { handle: () => boolean }[] = [];

/** Browsers have no such button, so only tests press it: `testDevice.send('hardwareBack')`. */
onTestEvent('hardwareBack', () => [...handlers].reverse().some(({ handle }) => handle()));

export function onHardwareBack(handler: () => boolean): Unsubscribe {
  const entry = { handle: handler }; // An object, because the same function may be added twice.
  handlers.push(entry);
  return () => {
    const place = handlers.indexOf(entry);
    if (place >= 0) handlers.splice(place, 1);
  };
}
