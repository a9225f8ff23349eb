import type { ImageSourcePropType } from 'react-native';

type Pictures = Record<string, ImageSourcePropType>;

/** Loads pictures of the app before a screen shows them. Phones have them. */
export function loadPicturesAhead(_pictures: Pictures): void {}

/** Whether they can be drawn at once. Phones tell of each one that they have drawn. */
export const arePicturesLoaded = (_pictures: Pictures): boolean => false;
