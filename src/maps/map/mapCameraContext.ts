import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { MapCameraState } from './mapTypes';

export const createPublishedCamera = (camera: MapCameraState): StoreApi<MapCameraState> => createStore(() => camera);

/** The map's camera, for its markers. A store, so that a moving camera rerenders only components that read it. */
export const MapCameraContext = createContext(createPublishedCamera({ zoomLevel: 13, heading: 0, pitch: 0 }));

export function useMapCameraState(): MapCameraState {
  return useStore(useContext(MapCameraContext));
}

export function useMapZoom(): number {
  return useStore(useContext(MapCameraContext), (camera) => camera.zoomLevel);
}

export function useMapHeading(): number {
  return useStore(useContext(MapCameraContext), (camera) => camera.heading);
}
