// For random tests: a line that loses and delays messages. Chance comes from `Math.random`, which the test replaces.
import type { ReceivedRequest, ScriptedAnswer } from './scriptedServer';
import { testSocket } from './testSocket';

export interface Line {
  /** The share of messages that are lost or late. */
  trouble: number;
  isUp: boolean;
}

export const happens = (share: number): boolean => Math.random() < share;

const travel = ({ trouble }: Line) => {
  const ms = happens(trouble) ? 8_000 * Math.random() : 300 * Math.random();
  return new Promise((arrive) => setTimeout(arrive, ms));
};

/** What the phone gets of the server's answer. */
export const overTheLine =
  (line: Line, answer: (request: ReceivedRequest) => ScriptedAnswer) =>
  async (request: ReceivedRequest): Promise<ScriptedAnswer> => {
    await travel(line);
    if (!line.isUp || happens(line.trouble / 2)) return happens(0.3) ? 'silent' : 'lost';
    const sent = structuredClone(answer(request));
    await travel(line);
    return !line.isUp || happens(line.trouble / 2) ? 'lost' : sent;
  };

/** Sends an event, if the phone still listens to it (`isHeard`) when it arrives. */
export function tell(line: Line, event: string, payload: object, isHeard = () => true): void {
  const sent = structuredClone(payload);
  if (!happens(line.trouble)) setTimeout(() => line.isUp && isHeard() && testSocket.emit(event, sent), 100);
}

/** The phone loses its connection, or gets it back. */
export function connect(line: Line, isUp: boolean): void {
  line.isUp = isUp;
  testSocket.emit(isUp ? 'connect' : 'disconnect', 'transport close');
}
