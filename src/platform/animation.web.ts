import type { modalExit as everyModalExit } from './animation';

/** For `useNativeDriver`: browsers have none. */
export const nativeDriver: boolean = false;

/** A modal that fades away would still take the focus back from the field of the next screen. */
export const modalExit: typeof everyModalExit = 'none';
