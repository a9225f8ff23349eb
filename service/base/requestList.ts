import type { IncomingHttpHeaders } from 'node:http';
import { timeText } from './clock.ts';
import { keep } from './state.ts';

/** A request as tests read it. `status` is null until the answer is sent, and stays null if the connection was cut. */
export interface ReceivedRequest {
  seq: number;
  at: string;
  method: string;
  path: string;
  query: unknown;
  headers: IncomingHttpHeaders;
  body: unknown;
  status: number | null;
}

const LONGEST_LIST = 5_000;
const state = keep('requests', () => ({ received: [] as ReceivedRequest[] }));
let lastSeq = 0; // a reset does not set it back, so that `after` never shows an old request again

export function noteRequest(request: Omit<ReceivedRequest, 'seq' | 'at' | 'status' | 'body'>): ReceivedRequest {
  lastSeq += 1;
  const noted = { seq: lastSeq, at: timeText(), ...request, body: undefined, status: null };
  state.received.push(noted);
  if (state.received.length > LONGEST_LIST) state.received.shift();
  return noted;
}

export const requestsAfter = (seq: number) => state.received.filter((request) => request.seq > seq);

export function forgetRequests() {
  state.received = [];
}
