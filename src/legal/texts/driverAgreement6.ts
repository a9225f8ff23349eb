import { driverAgreement7 } from './driverAgreement7';
import { olderRevision } from './olderRevision';

export const driverAgreement6 = olderRevision(driverAgreement7, []);
