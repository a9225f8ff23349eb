// The calls between rider and driver: their records, and the changes of their status.
import { type Account, accountById } from '../base/accounts.ts';
import { after, now, timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import { isConnected, onConnectionLost, sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { conversationOfRide, sideOf, whyNoContact } from '../chat/conversation.ts';
import { writeCallLine } from '../chat/messages.ts';
import type { Ride } from '../rides/ride.ts';

type Side = 'RIDER' | 'DRIVER';
type RunningStatus = 'RINGING' | 'CONNECTING' | 'ACTIVE';
type FinalStatus = 'MISSED' | 'DECLINED' | 'CANCELLED' | 'COMPLETED' | 'FAILED';

export interface Call {
  id: string;
  ride: Ride;
  conversationId: string;
  status: RunningStatus | FinalStatus;
  callerRole: Side;
  /** The account ids, because the ride may go to another driver during the call. */
  parties: Record<Side, string>;
  updatedAt: string;
  deadlineAt: string;
  connectedAt: string | null;
  endedAt: string | null;
  /** The sides that have joined the room. */
  joined: Set<Side>;
  /** The sides that a test plays. Their apps need not be connected. */
  played: Set<Side>;
}

/** How long each status may last, and the status that follows if it lasts longer. */
const LIMITS: Record<RunningStatus, { seconds: number; overdue: FinalStatus }> = {
  RINGING: { seconds: 45, overdue: 'MISSED' },
  CONNECTING: { seconds: 60, overdue: 'FAILED' }, // at their first call, users are asked for the microphone
  ACTIVE: { seconds: 3_600, overdue: 'COMPLETED' },
};
/** A call ends if an app is disconnected for this long. Without a media server, nothing else would notice. */
const ABSENCE_LIMIT_MS = 15_000;

const state = keep('calls', () => ({ calls: new Map<string, Call>() }));

const isOver = ({ endedAt }: Call) => endedAt !== null;
const hasPart = ({ parties }: Call, accountId: string) => Object.values(parties).includes(accountId);

export const runningCallOf = (accountId: string) =>
  [...state.calls.values()].find((call) => !isOver(call) && hasPart(call, accountId)) ?? null;

/** The call, if the account has a part in it. */
export function callOf(account: Account, id: string): Call {
  const call = state.calls.get(id);
  return call && hasPart(call, account.id) ? call : refuse(404, 'Không tìm thấy cuộc gọi.');
}

/** Starts a call to the other party of the ride. A request with a known id returns the existing call. */
export function startCall(caller: Account, ride: Ride, id: string): Call {
  const known = state.calls.get(id);
  if (known) return callOf(caller, id);

  const conversation = conversationOfRide(ride);
  const obstacle = whyNoContact(caller, conversation);
  if (obstacle || ride.driverId === null) refuse(409, obstacle ?? 'Chuyến đi chưa có tài xế.');
  const parties = { RIDER: ride.riderId, DRIVER: ride.driverId };
  const callerRole = sideOf(caller);
  const calleeId = callerRole === 'RIDER' ? parties.DRIVER : parties.RIDER;
  if (runningCallOf(caller.id)) refuse(409, 'Bạn đang có một cuộc gọi khác.');
  if (runningCallOf(calleeId)) refuse(409, 'Máy bận. Vui lòng gọi lại sau.');

  const call: Call = {
    id,
    ride,
    conversationId: conversation.id,
    status: 'RINGING',
    callerRole,
    parties,
    updatedAt: timeText(),
    deadlineAt: timeText(),
    connectedAt: null,
    endedAt: null,
    joined: new Set(),
    played: new Set(),
  };
  state.calls.set(id, call);
  enter(call, 'RINGING');
  return call;
}

/** Accepts a call that rings. Accepting it again changes nothing. */
export function acceptCall(account: Account, call: Call) {
  if (sideOf(account) === call.callerRole) refuse(403, 'Bạn là người gọi.');
  if (isOver(call)) refuse(409, 'Cuộc gọi đã kết thúc.');
  if (call.status !== 'RINGING') return;
  enter(call, 'CONNECTING');
  for (const side of call.played) join(call, side);
}

export function joinCall(account: Account, call: Call) {
  if (isOver(call)) refuse(409, 'Cuộc gọi đã kết thúc.');
  if (call.status === 'RINGING') refuse(409, 'Cuộc gọi chưa được nhận.');
  join(call, sideOf(account));
}

export function endCall(account: Account, call: Call, failed: boolean) {
  if (isOver(call)) return;
  finish(call, failed ? 'FAILED' : endingBy(sideOf(account), call));
}

function endingBy(side: Side, { status, callerRole }: Call): FinalStatus {
  if (status !== 'RINGING') return 'COMPLETED';
  return side === callerRole ? 'CANCELLED' : 'DECLINED';
}

function join(call: Call, side: Side) {
  call.joined.add(side);
  if (!isConnected(call.parties[side])) endUnlessBack(call, side);
  if (call.status !== 'CONNECTING' || call.joined.size < 2) return;
  call.connectedAt = timeText();
  enter(call, 'ACTIVE');
}

onConnectionLost((accountId) => {
  const call = runningCallOf(accountId);
  const side = call?.parties.DRIVER === accountId ? 'DRIVER' : 'RIDER';
  if (call?.joined.has(side)) endUnlessBack(call, side);
});

const absences = new WeakMap<Call, Partial<Record<Side, object>>>();

/** Ends the call unless the party's app connects again in time. Each lost connection starts the time anew. */
function endUnlessBack(call: Call, side: Side) {
  if (call.played.has(side)) return;
  const absence = {};
  absences.set(call, { ...absences.get(call), [side]: absence });
  after(ABSENCE_LIMIT_MS, () => {
    const isLatest = absences.get(call)?.[side] === absence;
    if (isLatest && !isConnected(call.parties[side]) && !isOver(call)) finish(call, 'FAILED');
  });
}

function enter(call: Call, status: RunningStatus) {
  const { seconds, overdue } = LIMITS[status];
  call.deadlineAt = timeText(now() + seconds * 1_000);
  change(call, status);
  after(seconds * 1_000, () => {
    if (call.status === status) finish(call, overdue);
  });
}

function finish(call: Call, status: FinalStatus) {
  call.endedAt = timeText();
  change(call, status);
  const { id, callerRole, connectedAt, endedAt } = call;
  const talkedSec = connectedAt === null ? null : (Date.parse(endedAt) - Date.parse(connectedAt)) / 1_000;
  writeCallLine(call.ride, { id, callerRole, talkedSec, isDeclined: status === 'DECLINED' });
}

function change(call: Call, status: Call['status']) {
  call.status = status;
  call.updatedAt = timeText();
  for (const id of Object.values(call.parties)) {
    const account = accountById(id);
    if (account) sendEvent(account, 'call:updated', callView(call));
  }
}

/** A call as clients read it. */
export function callView(call: Call) {
  const { id, conversationId, status, callerRole, parties, updatedAt, deadlineAt, connectedAt, endedAt } = call;
  return {
    id,
    conversationId,
    status,
    callerRole,
    riderName: accountById(parties.RIDER)?.name ?? 'Khách hàng',
    driverName: accountById(parties.DRIVER)?.name ?? 'Tài xế',
    updatedAt,
    deadlineAt,
    serverNow: timeText(),
    connectedAt,
    endedAt,
  };
}
