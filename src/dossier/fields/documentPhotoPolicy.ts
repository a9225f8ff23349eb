import type { DossierPhotoSlot } from './dossierDraft';
import type { DossierField } from './dossierRecords';

/** How many photos make up a document. */
export interface DocumentPhotoPolicy {
  minImages: number;
  maxImages: number;
  /** What each photo shows, in order. */
  slotLabels?: string[];
  /** Pages, of which only the first is required. */
  optionalPages?: true;
}

/** The version of these rules that the app follows. It is sent with every change. */
export const DRIVER_DOCUMENT_PHOTO_POLICY_VERSION = 4;
export const DRIVER_DOCUMENT_PHOTO_POLICY_HEADER = 'x-zuvo-document-photo-policy';

const VEHICLE_SIDES = ['Trước xe', 'Sau xe', 'Bên trái', 'Bên phải'];
const BUNDLE_PAGES = ['Trang 1', 'Trang 2', 'Trang 3', 'Trang 4', 'Trang 5'];

const DOCUMENTS_OF_PAGES = [
  'vehicleRegistrationCert',
  'compulsoryCivilLiabilityInsurance',
  'bikeCompulsoryCivilLiabilityInsurance',
  'vehicleInspectionCert',
  'vehicleUsageRights',
  'healthCert',
];

export function driverDocumentPhotoPolicy(documentKey: string): DocumentPhotoPolicy {
  if (isDriverVehiclePhotoSet(documentKey)) return { minImages: 4, maxImages: 4, slotLabels: [...VEHICLE_SIDES] };
  if (documentKey === 'cooperativeBundle') {
    return { minImages: 1, maxImages: 5, slotLabels: [...BUNDLE_PAGES], optionalPages: true };
  }
  if (DOCUMENTS_OF_PAGES.includes(documentKey)) return { minImages: 1, maxImages: 6, optionalPages: true };
  return { minImages: 1, maxImages: 1 };
}

export const isDriverVehiclePhotoSet = (documentKey: string): boolean =>
  documentKey === 'carVehiclePhotos' || documentKey === 'bikeVehiclePhotos';

/** The error if there are too many or too few photos. No photo at all is not an error here. */
export function driverDocumentPhotoCountError(documentKey: string, photos: readonly string[]): string | null {
  const { minImages, maxImages } = driverDocumentPhotoPolicy(documentKey);
  if (photos.length > maxImages) return `Mục này nhận tối đa ${maxImages} ảnh.`;
  return photos.length > 0 && photos.length < minImages ? `Cần đủ ${minImages} ảnh.` : null;
}

export const dossierPhotoPolicy = ({ documentKey, key }: DossierField): DocumentPhotoPolicy =>
  driverDocumentPhotoPolicy(documentKey || key.replace(/^document:/, ''));

/** One place for each photo that the document may have. Photos beyond that number keep their places. */
export function dossierPhotoSlots(
  field: DossierField,
  slots: readonly (DossierPhotoSlot | null | undefined)[],
): DossierPhotoSlot[] {
  const length = Math.max(slots.length, dossierPhotoPolicy(field).maxImages);
  return Array.from({ length }, (_, index) => slots[index] ?? { value: '', display: '' });
}

/** Whether there are more photos than allowed today. Such a set can only be replaced as a whole. */
export const hasLegacyDossierPhotos = (field: DossierField, slots: readonly DossierPhotoSlot[]): boolean =>
  slots.filter(({ value }) => value).length > dossierPhotoPolicy(field).maxImages;
