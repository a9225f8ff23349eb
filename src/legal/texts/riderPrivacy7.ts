import { olderRevision } from './olderRevision';
import { riderPrivacy8 } from './riderPrivacy8';

export const riderPrivacy7 = olderRevision(riderPrivacy8, []);
