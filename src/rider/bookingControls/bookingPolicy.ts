import { fieldsOf } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { DEFAULT_SCHEDULE_POLICY, normalizeSchedulePolicy, type SchedulePolicy } from '@/rides/schedule/schedulePolicy';

/** As the server sends it. */
export interface BookingPolicy {
  scheduleMinLeadMinutes: number;
  scheduleMaxLeadDays: number;
}

const policy = createMemoryReadCache<SchedulePolicy>(30_000);

/** How far ahead rides may be booked. Values that are not valid are replaced by the usual ones. */
export const getPublicBookingPolicy = (): Promise<SchedulePolicy> =>
  policy.get(async () => {
    const { data } = await apiClient.get<unknown>('/platform/booking-policy');
    const { scheduleMinLeadMinutes, scheduleMaxLeadDays } = fieldsOf(data) as Partial<BookingPolicy>;
    return normalizeSchedulePolicy({ minLeadMinutes: scheduleMinLeadMinutes, maxLeadDays: scheduleMaxLeadDays });
  });

let known = DEFAULT_SCHEDULE_POLICY;

/** The limits that the time picker offered last. */
export const knownBookingPolicy = (): SchedulePolicy => known;

/** For the time picker. Without an answer, the usual limits apply. */
export async function readBookingPolicy(): Promise<SchedulePolicy> {
  known = await getPublicBookingPolicy().catch(() => DEFAULT_SCHEDULE_POLICY);
  return known;
}
