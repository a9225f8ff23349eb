/*
 * Builds a complete call record whose connection and end times follow from the status, while the
 * fields passed in are spread last and so override even those derived values.
 */
import type { VoiceCall } from './voiceCall';

/** For tests: a call that the driver has just placed. */
export function aCall(fields: Partial<VoiceCall> = {}): VoiceCall {
  const { status = 'RINGING' } = fields;
  // A status such as DECLINED therefore gets an endedAt.
  const isRunning = ['RINGING', 'CONNECTING', 'ACTIVE'].includes(status);
  return {
    id: 'call-1',
    conversationId: 'conversation-1',
    status,
    callerRole: 'DRIVER',
    riderName: 'Nguyễn Minh Anh',
    driverName: 'Trần Văn Tài',
    updatedAt: '2027-01-31T01:30:00.000Z',
    deadlineAt: '2027-01-31T01:30:45.000Z',
    serverNow: '2027-01-31T01:30:00.000Z',
    connectedAt: status === 'ACTIVE' ? '2027-01-31T01:30:00.000Z' : null,
    endedAt: isRunning ? null : '2027-01-31T01:30:00.000Z',
    ...fields,
  };
}
