/*
 * Reduces the image picker's result to its first photo, with only the fields that `Photo` names.
 */
import type { ImagePickerResult } from 'expo-image-picker';

export interface Photo {
  uri: string;
  width: number;
  height: number;
  mimeType?: string;
  fileName?: string | null;
}

/** `null` if the user has cancelled. */
export function pickedPhoto(result: ImagePickerResult): Photo | null {
  // `assets` is null after cancelling; an empty list gives null too.
  const asset = result.assets?.[0];
  if (!asset) return null;
  const { uri, width, height, mimeType, fileName } = asset;
  return { uri, width, height, mimeType, fileName };
}
