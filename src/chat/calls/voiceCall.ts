import { fieldsOf, textIn } from '@/core/api/answerFields';
import type { UserRole } from '@/core/config/appVariant';

/** The server's record of a call between the two parties of a ride. */
export interface VoiceCall {
  /** Chosen by the caller's app. */
  id: string;
  conversationId: string;
  status: VoiceCallStatus;
  callerRole: 'RIDER' | 'DRIVER';
  riderName: string;
  driverName: string;
  updatedAt: string;
  /** When the present status must end. Like `serverNow`, it is a time of the server's clock. */
  deadlineAt: string;
  /** When the server sent this record. */
  serverNow: string;
  connectedAt: string | null;
  endedAt: string | null;
}

type VoiceCallStatus =
  'RINGING' | 'CONNECTING' | 'ACTIVE' | 'MISSED' | 'DECLINED' | 'CANCELLED' | 'COMPLETED' | 'FAILED';

/** What the media client needs to enter the room of a call. */
export interface VoiceCallJoin {
  call: VoiceCall;
  url: string;
  token: string;
}

const FINAL_STATUSES: VoiceCallStatus[] = ['MISSED', 'DECLINED', 'CANCELLED', 'COMPLETED', 'FAILED'];

export const callIsFinished = ({ status, endedAt }: VoiceCall): boolean =>
  endedAt !== null || FINAL_STATUSES.includes(status);

/** Whether the other party is calling and this side has not answered yet. */
export const isIncomingCall = ({ status, callerRole }: VoiceCall, role: UserRole | null): boolean =>
  status === 'RINGING' && callerRole !== (role === 'driver' ? 'DRIVER' : 'RIDER');

const RUNNING_STATUSES: VoiceCallStatus[] = ['RINGING', 'CONNECTING', 'ACTIVE'];

/** Whether a record of a running call is older than the known one. */
export function isOutdatedCall(call: VoiceCall, known: VoiceCall): boolean {
  return rankOf(call) < rankOf(known) || Date.parse(call.updatedAt) < Date.parse(known.updatedAt);
}

function rankOf({ status }: VoiceCall): number {
  const rank = RUNNING_STATUSES.indexOf(status);
  return rank < 0 ? RUNNING_STATUSES.length : rank;
}

/** A call in an answer or event. Null without an id or a status; other missing fields get a default. */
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
