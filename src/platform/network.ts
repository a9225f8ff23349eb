import { addEventListener, configure, fetch } from '@react-native-community/netinfo';
import type { Unsubscribe } from './types';

let configured = false;

/** Only the connection itself counts; the package's own probing of a web page stays off. */
function withoutProbing() {
  if (!configured) configure({ reachabilityShouldRun: () => false });
  configured = true;
}

/** `null`: unknown. */
export async function isConnected(): Promise<boolean | null> {
  withoutProbing();
  return (await fetch()).isConnected;
}

export function onConnected(listener: (connected: boolean | null) => void): Unsubscribe {
  withoutProbing();
  return addEventListener((state) => listener(state.isConnected));
}
