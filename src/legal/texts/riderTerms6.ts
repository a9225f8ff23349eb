import { olderRevision } from './olderRevision';
import { riderTerms7 } from './riderTerms7';

export const riderTerms6 = olderRevision(riderTerms7, []);
