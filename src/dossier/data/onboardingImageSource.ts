import { type ImageSource, privateImageSource } from '@/ui/images/mediaSources';

/** The source of a dossier picture: a file on the phone, or a path that only its driver may read. */
export const driverOnboardingImageSource = (path: string, token: string | null | undefined): ImageSource =>
  path.startsWith('file:') ? { uri: path } : privateImageSource(token, path);
