/*
 * Replaces the work on pictures for tests: nothing is decoded, sizes are calculated from a
 * setting, and addresses stand for contents.
 */
import type { PictureFile, PictureOptions } from './pictures';
import { testSetting } from './testDevice';

export async function reencode(uri: string, { width, height }: PictureOptions): Promise<PictureFile> {
  const size = await pictureSize(uri);
  // The width decides if both sides are given. A width of 1000 for the default picture gives a
  // scale of 0.25, so 1000 x 750.
  const scale = width ? width / size.width : height ? height / size.height : 1;
  return { uri: `${uri}#jpeg`, width: Math.round(size.width * scale), height: Math.round(size.height * scale) };
}

/**
 * Every file counts as a picture. Tests can change that: `testDevice.set('pictureSize', { width: 10, height: 10 })`.
 */
export async function pictureSize(_uri: string): Promise<{ width: number; height: number }> {
  const size = testSetting('pictureSize') ?? { width: 4_000, height: 3_000 };
  if (size === 'fail') throw new Error('The file is no picture.');
  return size;
}

export async function appendFile(
  form: FormData,
  field: string,
  file: { uri: string; name: string; type: string },
): Promise<void> {
  // The blob contains the address as text, not the bytes of the file.
  form.append(field, new Blob([file.uri], { type: file.type }), file.name);
}
