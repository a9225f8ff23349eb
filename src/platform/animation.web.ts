import type { modalExit as everyModalExit } from './animation';

/** The value for `useNativeDriver`. Browsers have no native driver. */
export const nativeDriver: boolean = false;

/** A modal that fades out would take the focus from the field on the next screen. */
export const modalExit: typeof everyModalExit = 'none';
