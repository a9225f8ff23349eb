import { drawAlert } from './alertOnScreen';
import { createAlerts } from './alertQueue';

/** Browsers have no dialog that tests could answer, so `AlertHost` draws all alerts. */
export const { showAlert, interceptAlerts } = createAlerts(drawAlert);
