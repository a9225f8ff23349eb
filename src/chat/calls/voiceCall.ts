import { fieldsOf, textIn } from '@/core/api/answerFields';
import type { UserRole } from '@/core/config/appVariant';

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

/** Somebody calls, and this side has not answered yet. */
export const isIncomingCall = ({ status, callerRole }: VoiceCall, role: UserRole | null): boolean =>
  status === 'RINGING' && callerRole !== (role === 'driver' ? 'DRIVER' : 'RIDER');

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
  const fields = fieldsOf(value);
  const id = textIn(fields.id);
  const status = textIn(fields.status) as VoiceCallStatus | null;
  if (!id || !status) return null;
  return {
    id,
    conversationId: textIn(fields.conversationId) ?? '',
    status,
    callerRole: fields.callerRole === 'RIDER' ? 'RIDER' : 'DRIVER',
    riderName: textIn(fields.riderName) ?? 'Khách hàng',
    driverName: textIn(fields.driverName) ?? 'Tài xế',
    updatedAt: textIn(fields.updatedAt) ?? '',
    deadlineAt: textIn(fields.deadlineAt) ?? '',
    serverNow: textIn(fields.serverNow) ?? '',
    connectedAt: textIn(fields.connectedAt),
    endedAt: textIn(fields.endedAt),
  };
}
