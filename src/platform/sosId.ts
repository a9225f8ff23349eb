/** The `id` of the SOS button. It can be pressed even while presses are paused. */
export const SOS_ID = 'sos';
