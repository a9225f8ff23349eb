import { type ImageSource, privateImageSource } from '@/ui/images/mediaSources';

/** The source of a picture of the dossier: a file that the phone has kept, or one that only its driver may read. */
export const driverOnboardingImageSource = (path: string, token: string | null | undefined): ImageSource =>
  path.startsWith('file:') ? { uri: path } : privateImageSource(token, path);
