import type { ImageSourcePropType } from 'react-native';

type Pictures = Record<string, ImageSourcePropType>;

const loaded = new Map<ImageSourcePropType, HTMLImageElement>();

export function loadPicturesAhead(pictures: Pictures): void {
  for (const source of Object.values(pictures)) {
    const picture = new Image();
    picture.src = (source as { uri: string }).uri;
    loaded.set(source, picture);
  }
}

export const arePicturesLoaded = (pictures: Pictures): boolean =>
  Object.values(pictures).every((source) => loaded.get(source)?.complete);
