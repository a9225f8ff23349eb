import { addEventListener, configure, fetch } from '@react-native-community/netinfo';
import type { Unsubscribe } from './types';

let configured = false;

/** Only the connection itself counts, so the package must not test it by requesting a web page. */
function withoutProbing() {
  if (!configured) configure({ reachabilityShouldRun: () => false });
  configured = true;
}

/** `null` if unknown. */
export async function isConnected(): Promise<boolean | null> {
  withoutProbing();
  return (await fetch()).isConnected;
}

export function onConnected(listener: (connected: boolean | null) => void): Unsubscribe {
  withoutProbing();
  return addEventListener((state) => listener(state.isConnected));
}
