import { olderRevision } from './olderRevision';
import { riderTerms8 } from './riderTerms8';

export const riderTerms7 = olderRevision(riderTerms8, []);
