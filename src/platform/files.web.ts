import { Asset } from 'expo-asset';

export * from './memoryFiles';

/** In browsers, `<Image>` cannot show files in memory. */
export const canShowFiles: boolean = false;

export async function bundledFile(asset: number): Promise<string> {
  return new URL(Asset.fromModule(asset).uri, window.location.href).href;
}
