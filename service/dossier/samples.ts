// Pictures that show drivers how to photograph their papers. All are drawings of made-up people and vehicles.
import { readFileSync } from 'node:fs';
import type { VehicleCategory } from './fieldKinds.ts';

interface SampleDocument {
  documentKey: string;
  images: { id: string; label: string }[]; // the id is also the name of the file
}

/** All samples that the apps know. Those of the identity card and the bank account are part of the apps. */
const known: { documents: SampleDocument[] } = JSON.parse(
  readFileSync('src/dossier/data/dossierSampleManifest.json', 'utf8'),
);
const IN_THE_APPS = ['cccdFront', 'cccdBack', 'bankAccountQr'];

const SAMPLES: SampleDocument[] = [
  ...known.documents.filter(({ documentKey }) => !IN_THE_APPS.includes(documentKey)),
  {
    documentKey: 'vehicleUsageRights',
    images: [{ id: 'vehicle-usage-rights', label: 'Giấy ủy quyền sử dụng xe' }],
  },
  {
    documentKey: 'bikeVehiclePhotos',
    images: [
      { id: 'bike-front', label: 'Trước xe' },
      { id: 'bike-rear', label: 'Sau xe' },
      { id: 'bike-side', label: 'Bên trái xe' },
      { id: 'bike-side-right', label: 'Bên phải xe' },
    ],
  },
];

const OF_BOTH = [
  'portraitWaist',
  'licenseFront',
  'licenseBack',
  'healthCert',
  'criminalRecord',
  'vehicleRegistrationCert',
  'vehicleUsageRights',
];

export const sampleDocuments = (category: VehicleCategory) =>
  SAMPLES.filter(
    ({ documentKey }) => OF_BOTH.includes(documentKey) || documentKey.startsWith('bike') === (category === 'bike'),
  );

/** The files of the pictures of one document, in their order. */
export const sampleFiles = (category: VehicleCategory, documentKey: string) =>
  imagesOf(category, documentKey).map(({ id }) => sampleFile(id));

const imagesOf = (category: VehicleCategory, key: string) =>
  sampleDocuments(category).find(({ documentKey }) => documentKey === key)?.images ?? [];

export const sampleFile = (id: string) => `dossier/${id}.jpg`;

export const hasSample = (category: VehicleCategory, id: string) =>
  sampleDocuments(category).some(({ images }) => images.some((image) => image.id === id));
