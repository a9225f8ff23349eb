/*
 * Holds the fixed trips and departure times offered for trying out fares, and turns a chosen hour
 * into a real date. A time without `hour` means leaving now and needs no date.
 */
import type { LatLng } from '@/core/geo/geoMath';

const BEN_THANH: LatLng = { lat: 10.772, lng: 106.6983 };

interface SampleRoute {
  key: string;
  label: string;
  hint: string;
  pickup: LatLng;
  dropoff: LatLng;
}

interface SampleTime {
  key: string;
  label: string;
  /** Missing for a ride now. */
  hour?: number;
}

export const FARE_PREVIEW_SAMPLES: { routes: readonly SampleRoute[]; times: readonly SampleTime[] } = {
  routes: [
    {
      key: 'short',
      label: 'Ngắn ~3 km',
      hint: 'Bến Thành → Nhà thờ Đức Bà',
      pickup: BEN_THANH,
      dropoff: { lat: 10.7798, lng: 106.699 },
    },
    {
      key: 'medium',
      label: 'Trung bình ~8 km',
      hint: 'Bến Thành → Sân bay TSN',
      pickup: BEN_THANH,
      dropoff: { lat: 10.8188, lng: 106.652 },
    },
    {
      key: 'long',
      label: 'Dài ~15 km',
      hint: 'Quận 1 → Thủ Đức',
      pickup: BEN_THANH,
      dropoff: { lat: 10.87, lng: 106.803 },
    },
  ],
  times: [
    { key: 'now', label: 'Bây giờ' },
    { key: 'am8', label: 'Sáng 8:00', hour: 8 },
    { key: 'pm2', label: 'Trưa 14:00', hour: 14 },
    { key: 'pm6', label: 'Chiều 18:00', hour: 18 },
  ],
};

/** The next time that the phone's clock shows this full hour on a Monday to Friday. */
export function nextWeekdayAt(hour: number, now = new Date()): Date {
  // Works on a copy, since the setters below would otherwise change the caller's date.
  const date = new Date(now);
  date.setHours(hour, 0, 0, 0);
  // `<=` moves on even if it is exactly that hour now, so the result lies strictly in the future.
  while (date <= now || date.getDay() === 0 || date.getDay() === 6) {
    date.setDate(date.getDate() + 1);
    // Set again for each day: if the clocks skip this hour on one day, the shifted time would
    // otherwise carry over to the next.
    date.setHours(hour, 0, 0, 0);
  }
  return date;
}
