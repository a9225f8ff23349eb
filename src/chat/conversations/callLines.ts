import type { UserRole } from '@/core/config/appVariant';
import type { ChatMessage } from './chatRecords';

/** The line that the server adds to a conversation when a call ends, as the app shows it. */
export interface ChatCallLine {
  body: string;
  /** The side on which the line is shown. A missed call stands on its caller's side. */
  senderRole: 'RIDER' | 'DRIVER';
  missed: boolean;
}

const ENDED_CALL = /^Cuộc gọi đã kết thúc · (\d+):([0-5]\d)$/;

export const callLineId = (callId: string): string => `call-${callId}`;

export const isCallLine = ({ id, senderRole }: Pick<ChatMessage, 'id' | 'senderRole'>): boolean =>
  senderRole === 'SYSTEM' && id.startsWith(callLineId(''));

/** Null if the message is not a line about a call. */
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
