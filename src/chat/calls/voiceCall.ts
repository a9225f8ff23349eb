/** The server's record of a call between the two parties of a ride. */
export interface VoiceCall {
  /** Made by the caller's app. */
  id: string;
  conversationId: string;
  status: VoiceCallStatus;
  callerRole: 'RIDER' | 'DRIVER';
  riderName: string;
  driverName: string;
  updatedAt: string;
  /** Until when the present status may last, on the server's clock, like `serverNow`. */
  deadlineAt: string;
  /** When the server sent this record. */
  serverNow: string;
  connectedAt: string | null;
  endedAt: string | null;
}

type VoiceCallStatus =
  'RINGING' | 'CONNECTING' | 'ACTIVE' | 'MISSED' | 'DECLINED' | 'CANCELLED' | 'COMPLETED' | 'FAILED';

/** The way into the room of a call, for the media client. */
export interface VoiceCallJoin {
  call: VoiceCall;
  url: string;
  token: string;
}

const FINAL_STATUSES: VoiceCallStatus[] = ['MISSED', 'DECLINED', 'CANCELLED', 'COMPLETED', 'FAILED'];

export const callIsFinished = ({ status, endedAt }: VoiceCall): boolean =>
  endedAt !== null || FINAL_STATUSES.includes(status);

const RUNNING_STATUSES: VoiceCallStatus[] = ['RINGING', 'CONNECTING', 'ACTIVE'];

/** Whether a record of a running call tells less than the one that is known already. */
export function isOutdatedCall(call: VoiceCall, known: VoiceCall): boolean {
  return rankOf(call) < rankOf(known) || Date.parse(call.updatedAt) < Date.parse(known.updatedAt);
}

function rankOf({ status }: VoiceCall): number {
  const rank = RUNNING_STATUSES.indexOf(status);
  return rank < 0 ? RUNNING_STATUSES.length : rank;
}

/** A call as an answer or an event carries it. Null without what tells calls apart; other gaps cost only themselves. */
export function readVoiceCall(value: unknown): VoiceCall | null {
  const { id, status, callerRole, ...rest } = (value ?? {}) as Record<string, unknown>;
  if (typeof id !== 'string' || id === '' || typeof status !== 'string') return null;
  return {
    id,
    conversationId: textOf(rest.conversationId),
    status: status as VoiceCallStatus,
    callerRole: callerRole === 'RIDER' ? 'RIDER' : 'DRIVER',
    riderName: textOf(rest.riderName) || 'Khách hàng',
    driverName: textOf(rest.driverName) || 'Tài xế',
    updatedAt: textOf(rest.updatedAt),
    deadlineAt: textOf(rest.deadlineAt),
    serverNow: textOf(rest.serverNow),
    connectedAt: textOf(rest.connectedAt) || null,
    endedAt: textOf(rest.endedAt) || null,
  };
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
