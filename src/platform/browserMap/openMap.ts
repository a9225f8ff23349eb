import type { Unsubscribe } from '../types';
import { createGlMap } from './glMap';
import { createPlainMap } from './plainMap';
import type { Surface, SurfaceOptions } from './surface';

export interface OpenMap extends Surface {
  /** Calls `place` on every move of the camera, so that an element can keep its position on the map. */
  follow(place: (resting: boolean) => void): Unsubscribe;
}

let hasWebGl = true; // Set to false when a map could not be created.

export function openMap({ on, ...options }: SurfaceOptions): OpenMap {
  const followers = new Set<(resting: boolean) => void>();
  const placeAll = (resting: boolean) => {
    for (const place of followers) place(resting);
  };
  const surface = createSurface({
    ...options,
    on: {
      ...on,
      moved() {
        placeAll(false);
        on.moved();
      },
      moveEnd(byUser) {
        placeAll(true);
        on.moveEnd(byUser);
      },
    },
  });
  return {
    ...surface,
    follow(place) {
      followers.add(place);
      return () => void followers.delete(place);
    },
  };
}

function createSurface(options: SurfaceOptions): Surface {
  if (hasWebGl) {
    try {
      return createGlMap(options);
    } catch (error) {
      console.warn('[map] No WebGL: markers and lines are drawn without streets.', error);
      hasWebGl = false;
      options.container.replaceChildren();
    }
  }
  return createPlainMap(options);
}
