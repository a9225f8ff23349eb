import * as Location from 'expo-location';
import { type Position, toPosition } from './devicePosition';
import { permissionAnswer } from './permissionAnswer';
import type { PermissionAnswer, Unsubscribe } from './types';

export type { Position };

export interface PositionOptions {
  accuracy: 'high' | 'balanced';
}

export interface WatchOptions extends PositionOptions {
  timeInterval: number; // ms
  distanceInterval: number; // m
}

export async function locationServicesOn(): Promise<boolean> {
  return Location.hasServicesEnabledAsync();
}

export async function locationPermission(): Promise<PermissionAnswer> {
  return positionAnswer(await Location.getForegroundPermissionsAsync());
}

export async function requestLocationPermission(): Promise<PermissionAnswer> {
  return positionAnswer(await Location.requestForegroundPermissionsAsync());
}

/** Since Android 12, users may allow only the approximate position. The package reports that as granted, too. */
function positionAnswer(answer: Location.LocationPermissionResponse): PermissionAnswer {
  return { ...permissionAnswer(answer), isApproximate: answer.android?.accuracy === 'coarse' };
}

export async function backgroundLocationPermission(): Promise<PermissionAnswer> {
  try {
    return permissionAnswer(await Location.getBackgroundPermissionsAsync());
  } catch {
    // The rider app does not declare this permission, so even reading it throws.
    return { status: 'denied', granted: false, canAskAgain: false };
  }
}

/** Since Android 11 this opens a settings page instead of a prompt. */
export async function requestBackgroundLocationPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await Location.requestBackgroundPermissionsAsync());
}

/** Returns at once what the phone remembers, and never shows a prompt. */
export async function lastKnownPosition(limits: {
  maxAge: number;
  requiredAccuracy: number;
}): Promise<Position | null> {
  const position = await Location.getLastKnownPositionAsync(limits);
  return position && toPosition(position);
}

export async function currentPosition(options: PositionOptions): Promise<Position> {
  return toPosition(await Location.getCurrentPositionAsync(withoutSystemDialog(options)));
}

/** Rejects if the watch cannot start. Watches pause while the app is in the background. */
export async function watchPosition(
  options: WatchOptions,
  onPosition: (position: Position) => void,
): Promise<Unsubscribe> {
  const watch = await Location.watchPositionAsync(withoutSystemDialog(options), (position) =>
    onPosition(toPosition(position)),
  );
  return () => watch.remove();
}

/** Otherwise Android would show its own "turn on location" dialog above ours. */
function withoutSystemDialog<Options extends PositionOptions>(options: Options) {
  const accuracy = options.accuracy === 'high' ? Location.Accuracy.High : Location.Accuracy.Balanced;
  return { ...options, accuracy, mayShowUserSettingsDialog: false };
}
