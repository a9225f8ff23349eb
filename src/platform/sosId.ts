/** The `id` of the button for SOS. It takes touches also while presses are paused. */
export const SOS_ID = 'sos';
