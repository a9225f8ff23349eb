/** The id never changes, so that a restarted app finds the notification of its former run. */
export const RIDE_ACTIVITY_ID = 'ongoing-ride';

export const isRideActivity = (notificationId: string) => notificationId === RIDE_ACTIVITY_ID;
