import { driverDocumentPhotoPolicy, isDriverVehiclePhotoSet } from './documentPhotoPolicy';

export const DRIVER_VEHICLE_PHOTO_COUNT = 4;

/** The photos of a stored document: one path, or a list of them. */
export function docUrls(value: unknown): string[] {
  if (Array.isArray(value)) return value.filter((path) => typeof path === 'string' && path.trim() !== '');
  return typeof value === 'string' && value.trim() ? [value.trim()] : [];
}

/** The side of the vehicle that each photo shows. Undefined for other documents. */
export const registrationPhotoSlotLabels = (documentKey: string): string[] | undefined =>
  isDriverVehiclePhotoSet(documentKey) ? driverDocumentPhotoPolicy(documentKey).slotLabels : undefined;

/** The photos of a document in their places. If a photo of a vehicle is missing, its place stays empty. */
export function registrationPhotoSlots(documentKey: string, value: unknown): string[] {
  if (!isDriverVehiclePhotoSet(documentKey)) return docUrls(value);
  const paths = Array.isArray(value)
    ? value.map((path) => (typeof path === 'string' ? path.trim() : ''))
    : docUrls(value);
  const length = Math.max(paths.length, DRIVER_VEHICLE_PHOTO_COUNT);
  return Array.from({ length }, (_, index) => paths[index] ?? '');
}
