/** One fixed id, so that a restarted app finds what the run before has left. */
export const RIDE_ACTIVITY_ID = 'ongoing-ride';

export const isRideActivity = (notificationId: string) => notificationId === RIDE_ACTIVITY_ID;
