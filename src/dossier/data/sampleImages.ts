import type { ImageSourcePropType } from 'react-native';
import { driverDossierSampleCategories } from '../fields/dossierGuides';
import type { DriverVehicleCategory } from '../fields/dossierRecords';
import manifest from './dossierSampleManifest.json';

/** A picture that shows how a document is photographed. */
export interface DossierSampleImage {
  id: string;
  documentKey: string;
  label: string;
  source: ImageSourcePropType;
  /** The kinds of vehicle whose drivers see it. */
  categories: DriverVehicleCategory[];
}

/** The pictures that come with the app, by their ids. The server has the others. */
const SOURCES: Record<string, ImageSourcePropType> = {
  'cccd-front': require('../../../assets/driver-dossier/cccd-front.webp'),
  'cccd-back': require('../../../assets/driver-dossier/cccd-back.webp'),
  'bank-account-qr': require('../../../assets/driver-dossier/bank-account-qr.webp'),
};

export const DRIVER_DOSSIER_SAMPLE_IMAGES: readonly DossierSampleImage[] = manifest.documents.flatMap(
  ({ documentKey, images }) =>
    images
      .filter(({ id }) => id in SOURCES)
      .map(({ id, label }) => ({
        id,
        documentKey,
        label,
        source: SOURCES[id],
        categories: driverDossierSampleCategories(documentKey),
      })),
);

/** Samples that only the server has. The manifest of the app does not list their documents. */
const ONLY_ON_SERVER = [
  { documentKey: 'bikeVehiclePhotos', count: 4 },
  { documentKey: 'vehicleUsageRights', count: 1 },
];
const COUNTS = [
  ...manifest.documents.map(({ documentKey, images }) => ({ documentKey, count: images.length })),
  ...ONLY_ON_SERVER,
];

/** How many pictures there are of these documents, on the server too. */
export const countOfSamples = (documentKeys: readonly string[]): number =>
  COUNTS.filter(({ documentKey }) => documentKeys.includes(documentKey)).reduce((sum, { count }) => sum + count, 0);

export const bundledDriverDossierSamples = (
  category: DriverVehicleCategory,
  documentKeys: readonly string[],
): DossierSampleImage[] =>
  DRIVER_DOSSIER_SAMPLE_IMAGES.filter(
    (sample) => sample.categories.includes(category) && documentKeys.includes(sample.documentKey),
  );
