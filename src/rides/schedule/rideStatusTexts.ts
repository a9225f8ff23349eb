/*
 * Turns the state of a ride into the short texts that riders and drivers see. For scheduled rides,
 * one function per audience picks a title and an optional detail, and `scheduledCopy` puts the
 * pickup time in front of the detail; rides booked for now have fixed texts, for drivers only.
 * Null means that there is nothing to show, and callers must handle it. The list helpers at the
 * end choose the date, its caption and a label that replaces the status.
 */
import { serverDate } from '@/core/api/serverClock';
import { formatDateTime } from '@/core/text/format';
import type { Ride, RideStatus } from '../record/ride';
import { formatScheduledTime } from './scheduleTexts';

/**
 * Shared by the rider's text, the driver's text and the list label, so that a waiting reservation
 * reads the same in all three.
 */
export const SCHEDULE_ELIGIBILITY_WAIT_LABEL = 'Lịch đón đang chờ xử lý';

export interface StatusCopy {
  title: string;
  meta: string;
}

type ScheduledRide = Pick<
  Ride,
  'status' | 'driverId' | 'scheduledAt' | 'scheduledEligibilityWaiting' | 'scheduledContractWaiting'
>;

/**
 * Either flag is enough, and a missing flag counts as not waiting. The pickup time is left out of
 * the parameter type because list rows call this without it.
 */
const isWaiting = (ride: Omit<ScheduledRide, 'scheduledAt'>) =>
  Boolean(ride.scheduledEligibilityWaiting || ride.scheduledContractWaiting);

/** A title, and the text that follows the pickup time. */
type TitleAndDetail = [title: string, detail?: string];

/** The status of a scheduled ride, for its rider. Null if the ride was booked for now or has ended. */
export function getScheduledRiderStatusCopy(ride: ScheduledRide, now = serverDate()): StatusCopy | null {
  // `riderLines` returns null for statuses without a text, and `scheduledCopy` passes that on.
  return ride.scheduledAt ? scheduledCopy(ride.scheduledAt, riderLines(ride), now) : null;
}

function riderLines(ride: ScheduledRide): TitleAndDetail | null {
  switch (ride.status) {
    case 'RESERVED':
      // This must come before the check for a driver: a reservation that waits may already have
      // one, and the rider should not read that the schedule is settled.
      if (isWaiting(ride)) return [SCHEDULE_ELIGIBILITY_WAIT_LABEL];
      return ['Đặt trước', ride.driverId ? 'Tài xế đã nhận lịch' : 'Đang chờ tài xế nhận lịch'];
    case 'SEARCHING':
      return ['Đang tìm tài xế'];
    case 'ACCEPTED':
      return ['Tài xế đang tới', 'Tài xế đang di chuyển tới điểm đón'];
    case 'ARRIVED':
      return ['Tài xế đã tới', 'Tài xế đang chờ bạn tại điểm đón'];
    case 'ON_RIDE':
      return ['Đang di chuyển', 'Đang chở bạn tới điểm đến'];
    case 'ARRIVED_DROPOFF':
      return ['Đã tới điểm trả', 'Đang xác nhận thanh toán'];
    default:
      return null;
  }
}

/** The status of a customer's ride, for a driver. The ride may belong to another driver. */
export function getDriverCustomerRideStatusCopy(
  ride: ScheduledRide,
  driverId: string | null | undefined,
  now = serverDate(),
): StatusCopy | null {
  // The check of `driverId` matters while the driver's id is unknown: null === null would
  // otherwise make a ride without a driver look like their own.
  const isOwn = Boolean(driverId) && ride.driverId === driverId;
  return ride.scheduledAt
    ? scheduledCopy(ride.scheduledAt, scheduledCustomerLines(ride, isOwn), now)
    : customerCopy(ride.status, isOwn);
}

function customerCopy(status: RideStatus, isOwn: boolean): StatusCopy | null {
  switch (status) {
    case 'SEARCHING':
      return { title: 'Đang tìm tài xế', meta: 'Khách đang đặt xe ngay' };
    case 'ACCEPTED':
      return isOwn
        ? { title: 'Bạn đang tới đón', meta: 'Đang di chuyển tới điểm đón' }
        : { title: 'Đã ghép tài xế khác', meta: 'Khách đang có chuyến với tài xế khác' };
    case 'ARRIVED':
      return isOwn
        ? { title: 'Chờ chở khách', meta: 'Đang chờ khách lên xe' }
        : { title: 'Tài xế đã tới đón', meta: 'Khách đang lên xe' };
    case 'ON_RIDE':
      return isOwn
        ? { title: 'Đang chở khách', meta: 'Đang di chuyển tới điểm đến' }
        : { title: 'Đang di chuyển', meta: 'Khách đang trên chuyến' };
    case 'ARRIVED_DROPOFF':
      return { title: 'Đã tới điểm trả', meta: 'Chờ hoàn tất chuyến' };
    // RESERVED ends here too, because this function serves only rides without a pickup time.
    default:
      return null;
  }
}

function scheduledCustomerLines(ride: ScheduledRide, isOwn: boolean): TitleAndDetail | null {
  switch (ride.status) {
    case 'RESERVED':
      // The order narrows down the audience: a reservation that is free, then one held by somebody
      // else, and last the driver's own. Only the holder learns that it is waiting.
      if (!ride.driverId) return ['Đặt trước'];
      if (!isOwn) return ['Đặt trước', 'Đã có tài xế'];
      return [isWaiting(ride) ? SCHEDULE_ELIGIBILITY_WAIT_LABEL : 'Đặt trước', 'Đã nhận lịch'];
    case 'SEARCHING':
      // While the search runs, the ride still reads as a reservation, but only as long as no
      // driver is set.
      return ride.driverId ? null : ['Đặt trước'];
    case 'ACCEPTED':
      return isOwn ? ['Bạn đang tới đón', 'Di chuyển tới điểm đón'] : ['Đã ghép tài xế khác'];
    case 'ARRIVED':
      return isOwn ? ['Chờ chở khách', 'Đang chờ khách lên xe'] : ['Tài xế đã tới đón'];
    case 'ON_RIDE':
      return isOwn ? ['Đang chở khách', 'Đang tới điểm đến'] : ['Đang di chuyển'];
    case 'ARRIVED_DROPOFF':
      return ['Đã tới điểm trả', 'Chờ hoàn tất chuyến'];
    default:
      return null;
  }
}

/**
 * Joins the pickup time and the detail. At 23:55, a pickup at 00:10 with the detail 'Đã nhận lịch'
 * gives the meta "Đón lúc 00:10 ngày mai · Đã nhận lịch"; without a detail, the separator is left
 * out as well.
 */
function scheduledCopy(scheduledAt: string, lines: TitleAndDetail | null, now: Date): StatusCopy | null {
  if (!lines) return null;
  const [title, detail] = lines;
  const pickup = `Đón lúc ${formatScheduledTime(new Date(scheduledAt), now)}`;
  return { title, meta: detail ? `${pickup} · ${detail}` : pickup };
}

/** The date by which lists sort and show a ride. */
export const rideActivityDate = (ride: Pick<Ride, 'completedAt' | 'scheduledAt' | 'createdAt'>): Date =>
  new Date(ride.completedAt ?? ride.scheduledAt ?? ride.createdAt ?? Number.NaN);

/**
 * Uses the same date as `rideActivityDate`, so the caption agrees with the place of a ride in a
 * list sorted by it. A cancelled ride that was booked for now gets the plain date.
 */
export function rideActivityDateCaption(
  ride: Pick<Ride, 'status' | 'completedAt' | 'scheduledAt' | 'createdAt'>,
): string {
  const dateTime = formatDateTime(rideActivityDate(ride));
  return ride.status === 'CANCELLED' && ride.scheduledAt ? `Giờ đón dự kiến · ${dateTime}` : dateTime;
}

/**
 * `satisfies` makes the type check fail when an activity status is added without a label here.
 */
const ACTIVITY_LABELS = {
  SCHEDULED: 'Đặt trước',
  RELAY: 'Chuyến nối',
  DECLINED: 'Đã bỏ qua',
  TAKEN: 'Đã có tài xế nhận',
  CANCELLED: 'Đã huỷ',
  EXPIRED: 'Lời mời đã hết hạn',
} as const satisfies Record<NonNullable<Ride['activityStatus']>, string>;

/** What lists show instead of the ride's status; null if they show the status. */
export function rideActivityLabel(
  ride: Omit<ScheduledRide, 'scheduledAt'> & Pick<Ride, 'activityStatus' | 'scheduledPhase'>,
  role: 'rider' | 'driver' = 'driver',
): string | null {
  const isReserved = ride.status === 'RESERVED';
  if (isReserved && isWaiting(ride)) return SCHEDULE_ELIGIBILITY_WAIT_LABEL;
  // For a driver, the activity status settles the label, and the rules below are not reached. The
  // fallback covers a value that the types do not list, where the lookup gives undefined.
  if (role === 'driver' && ride.activityStatus) return ACTIVITY_LABELS[ride.activityStatus] ?? null;
  if (!isReserved) return null;
  // The same OWNER_LOCKED reservation reads 'Chuyến nối' for the driver and 'Đặt trước' for the
  // rider, who is not told about the driver's chained rides.
  return role === 'driver' && ride.scheduledPhase === 'OWNER_LOCKED' ? 'Chuyến nối' : 'Đặt trước';
}

/** Whether this is a scheduled ride that the driver is invited to hold. */
export const isScheduledInvitation = (
  ride: Pick<Ride, 'status' | 'driverId' | 'source' | 'offerId'> | null | undefined,
): boolean => ride?.status === 'RESERVED' && !ride.driverId && ride.source === 'OWNER' && Boolean(ride.offerId);
