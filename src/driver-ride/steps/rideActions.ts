import type { Ride } from '@/rides/record/ride';
import { canDriverCancelRide } from '@/rides/record/rideStatus';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';

export interface RideAction {
  title: string;
  step: 'accept' | 'cancel' | 'arrive' | 'start';
  /** A step of a running ride is confirmed with a swipe: no stray tap may trigger it. */
  look: 'primary' | 'outline' | 'swipe';
  /** The button's share of its row. */
  weight: number;
}

interface Circumstances {
  /** The ride would follow the one under way. */
  isRelay: boolean;
  /** The service accepts rides for the driver. */
  autoAccept: boolean;
}

const skip: RideAction = { title: 'Bỏ qua', step: 'cancel', look: 'outline', weight: 1 };
const swipe = (title: string, step: 'arrive' | 'start'): RideAction => ({ title, step, look: 'swipe', weight: 1 });
const accept = (title: string, weight = 1): RideAction => ({ title, step: 'accept', look: 'primary', weight });

/** What the driver can do about the ride, from left to right. */
export function rideActions(ride: Ride, { isRelay, autoAccept }: Circumstances): RideAction[] {
  switch (ride.status) {
    case 'RESERVED':
      if (isScheduledInvitation(ride)) return [skip, accept('Nhận lịch')];
      return canDriverCancelRide(ride, autoAccept) ? [{ ...skip, title: 'Huỷ chuyến' }] : [];
    case 'SEARCHING':
      if (isRelay) return [skip, accept('Nhận chuyến nối', 1.6)];
      if (ride.scheduledAt) return [skip, accept('Nhận', 1.6)];
      return autoAccept ? [accept('Nhận chuyến')] : [skip, accept('Nhận chuyến')];
    case 'ACCEPTED':
      return [swipe('Vuốt tới điểm đón', 'arrive')];
    case 'ARRIVED':
      return [swipe('Vuốt để chở khách', 'start')];
    case 'ON_RIDE':
      return [swipe('Vuốt để đến nơi', 'arrive')];
    default:
      return [];
  }
}
