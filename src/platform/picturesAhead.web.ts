/*
 * Loads pictures into image elements and keeps one for each address, so that later calls find the
 * same element and its state. `arePicturesLoaded` only looks at them and starts no loading.
 */
import type { ImageSourcePropType } from 'react-native';
import type { Unsubscribe } from './types';

type Pictures = Record<string, ImageSourcePropType>;

const pictures = new Map<string, HTMLImageElement>();

function load(uri: string): HTMLImageElement {
  const known = pictures.get(uri);
  if (known) return known;
  const picture = new Image();
  picture.src = uri;
  pictures.set(uri, picture);
  return picture;
}

const uriOf = (source: ImageSourcePropType) => (source as { uri: string }).uri;

export function loadPicturesAhead(wanted: Pictures): void {
  for (const source of Object.values(wanted)) load(uriOf(source));
}

/**
 * A picture that nobody has asked for counts as not loaded, but one that failed is `complete` too.
 */
export const arePicturesLoaded = (wanted: Pictures): boolean =>
  Object.values(wanted).every((source) => pictures.get(uriOf(source))?.complete);

/** Calls back once the picture is there, or could not be loaded. */
export function whenPictureLoaded(uri: string, onLoaded: () => void): Unsubscribe {
  const picture = load(uri);
  const stop = new AbortController();
  // A complete picture sends no further event, so the callback runs at once, before the caller has
  // the unsubscribe function.
  if (picture.complete) onLoaded();
  else for (const end of ['load', 'error']) picture.addEventListener(end, onLoaded, { signal: stop.signal });
  return () => stop.abort();
}
