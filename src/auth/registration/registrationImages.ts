import { deleteFile, documentsFolder } from '@/platform/files';

/** The folder where older versions kept the document photos of a registration. Nothing is stored there any more. */
const folder = documentsFolder && `${documentsFolder}registration-kyc/`;

const isRegistrationImage = (uri: string) => Boolean(folder) && uri.startsWith(folder as string);

/** The registration photos that are named anywhere inside a value. */
export function registrationImageUris(value: unknown): string[] {
  if (typeof value === 'string') return isRegistrationImage(value) ? [value] : [];
  if (typeof value !== 'object' || value === null) return [];
  return Object.values(value).flatMap((inner) => registrationImageUris(inner));
}

/** Deletes registration photos only, and ignores every other file. Never throws. */
export async function deleteRegistrationImages(uris: string[]): Promise<void> {
  await Promise.allSettled(uris.filter(isRegistrationImage).map(deleteFile));
}
