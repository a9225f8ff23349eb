import { driverPrivacy8 } from './driverPrivacy8';
import { olderRevision } from './olderRevision';

export const driverPrivacy7 = olderRevision(driverPrivacy8, []);
