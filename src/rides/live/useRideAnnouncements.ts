import { useAnnouncement } from '@/ui/controls/AnnouncedText';
import type { Ride } from '../record/ride';
import { isRiderPaymentReady } from '../record/rideStatus';
import { rideDue } from '../tripSheet/ridePaymentMethodLabel';
import { riderTexts } from './rideActivitySnapshot';
import { useRideNoticeStore } from './rideNoticeStore';

/**
 * Has the screen reader announce each new step of the rider's ride, whatever screen is open, and the current step after
 * the start of the app.
 */
export function useRideAnnouncements(ride: Ride | null): void {
  const step = ride ? stepOf(ride) : [];
  // Another driver (`driverId`) is announced again. A driver's name is not part of the subject: it may arrive later,
  // and must not repeat the announcement.
  const subject = ride ? [ride.id, ride.driverId, ...step].join() : '';
  const words = ride && step.length > 0 && !isToldByNotice(ride) ? [...step, ...driverToMeet(ride)] : [];
  useAnnouncement(words.filter(Boolean).join(', '), subject);
}

function stepOf(ride: Ride): string[] {
  if (ride.status === 'COMPLETED') return ['Chuyến đi hoàn thành'];
  if (isRiderPaymentReady(ride)) return ['Thanh toán', ...rideDue(ride)];
  const texts = riderTexts(ride);
  return texts ? [texts.title] : [];
}

function driverToMeet({ status, driver }: Ride): (string | null | undefined)[] {
  return status === 'ACCEPTED' || status === 'ARRIVED' ? [driver?.name?.trim(), driver?.licensePlate?.trim()] : [];
}

const isToldByNotice = ({ id }: Ride) => useRideNoticeStore.getState().notice?.key.startsWith(`${id}:`);
