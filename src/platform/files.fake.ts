/*
 * Takes the files in memory and makes up paths for bundled ones: asset 7 ends in `bundled-7`.
 */
import { cacheFolder } from './memoryFiles';

export * from './memoryFiles';

export const canShowFiles: boolean = true;

export async function bundledFile(asset: number): Promise<string> {
  return `${cacheFolder}bundled-${asset}`;
}
