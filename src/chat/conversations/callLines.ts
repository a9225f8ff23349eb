import type { UserRole } from '@/core/config/appVariant';
import type { ChatMessage } from './chatRecords';

/** The line that the server writes into a conversation when a call ends, as it is shown. */
export interface ChatCallLine {
  body: string;
  /** On whose side it stands: a missed call on its caller's. */
  senderRole: 'RIDER' | 'DRIVER';
  missed: boolean;
}

const ENDED_CALL = /^Cuộc gọi đã kết thúc · (\d+):([0-5]\d)$/;

export const callLineId = (callId: string): string => `call-${callId}`;

export const isCallLine = ({ id, senderRole }: Pick<ChatMessage, 'id' | 'senderRole'>): boolean =>
  senderRole === 'SYSTEM' && id.startsWith(callLineId(''));

/** Null for everything that is no such line. */
export function chatCallHistory(
  message: Pick<ChatMessage, 'id' | 'senderRole' | 'body'>,
  role: UserRole,
): ChatCallLine | null {
  const { body } = message;
  if (!isCallLine(message)) return null;
  if (body === 'Cuộc gọi nhỡ từ tài xế') return { body, senderRole: 'DRIVER', missed: true };
  if (body === 'Cuộc gọi nhỡ từ khách') return { body, senderRole: 'RIDER', missed: true };
  const [, minutes, seconds] = ENDED_CALL.exec(body) ?? [];
  if (minutes === undefined) return null;
  return {
    body: `Đã gọi ${Number(minutes)} phút ${Number(seconds)} giây`,
    senderRole: role === 'driver' ? 'RIDER' : 'DRIVER',
    missed: false,
  };
}
