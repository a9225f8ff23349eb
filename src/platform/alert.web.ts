import { drawAlert } from './alertOnScreen';
import { createAlerts } from './alertQueue';

/** Browsers have no such dialog that tests could answer: `AlertHost` draws them all. */
export const { showAlert, interceptAlerts } = createAlerts(drawAlert);
