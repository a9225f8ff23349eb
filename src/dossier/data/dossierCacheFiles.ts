import { isRecord } from '@/core/api/readFields';
import { API_BASE_URL } from '@/core/config/constants';
import { sha256Hex } from '@/platform/crypto';
import {
  cacheFolder,
  canShowFiles,
  deleteFile,
  downloadFile,
  fileInfo,
  makeFolder,
  moveFile,
  readText,
  writeText,
} from '@/platform/files';
import { readDriverOnboardingView } from '../fields/dossierReader';
import type { DriverOnboardingView } from '../fields/dossierRecords';

/** What the phone stores of an account's dossier. */
export interface DossierCacheEntry {
  /** Null if the driver has no dossier. */
  view: DriverOnboardingView | null;
  /** The stored file of each photo, by its path on the server. */
  images: Record<string, string>;
}

const ROOT = `${cacheFolder}driver-registration-v1/`;
const PHOTOS = '/drivers/me/onboarding/documents/';
const LAYOUT = 2;

const folderOf = async (userId: string) => `${ROOT}${await sha256Hex(`${API_BASE_URL}:${userId}`)}/`;
const profileIn = (folder: string) => `${folder}profile.json`;

/**
 * The files of the dossier cache. They hold identity papers, so they must not stay on the phone longer than the
 * account.
 */
export const dossierCacheFiles = {
  /** Null if nothing usable is stored. */
  async read(userId: string): Promise<DossierCacheEntry | null> {
    try {
      const folder = await folderOf(userId);
      const kept: unknown = JSON.parse(await readText(profileIn(folder)));
      if (!isRecord(kept)) return null;
      const view = kept.view === null ? null : readDriverOnboardingView(kept.view);
      if (view && view.version !== LAYOUT) return null;
      return { view, images: await existingPhotos(folder, kept.images) };
    } catch {
      return null;
    }
  },

  async write(userId: string, { view, images }: DossierCacheEntry): Promise<void> {
    const folder = await folderOf(userId);
    await makeFolder(folder);
    await writeText(profileIn(folder), JSON.stringify({ view, images }));
  },

  /** Whether this phone can store and show the photo at this path. */
  keepsPhoto: (path: string): boolean => canShowFiles && path.startsWith(PHOTOS),

  exists: async (file: string): Promise<boolean> => (await fileInfo(file)).exists,

  /**
   * Returns null if the download failed. `clearings` counts how often the cache was cleared in this run. It is part of
   * the file name, so that a file from before a clearing is never used.
   */
  async download(
    userId: string,
    path: string,
    token: string,
    clearings: number,
    isCleared: () => boolean,
  ): Promise<string | null> {
    const folder = await folderOf(userId);
    const file = `${folder}${await sha256Hex(path)}-${clearings}.jpg`;
    const unfinished = `${file}.part`;
    try {
      if (!(await dossierCacheFiles.exists(file))) {
        await makeFolder(folder);
        const status = await downloadFile(API_BASE_URL + path, unfinished, { Authorization: `Bearer ${token}` });
        if (status !== 200 || isCleared()) return null;
        await moveFile(unfinished, file);
      }
      if (!isCleared()) return file;
      await deleteFile(file);
      return null;
    } catch {
      return null;
    } finally {
      await deleteFile(unfinished).catch(() => {});
    }
  },

  async remove(files: string[]): Promise<void> {
    for (const file of files) if (isOwn(file)) await deleteFile(file).catch(() => {});
  },

  /** Deletes the files of all accounts, even those of earlier runs of the app. */
  clear: (): Promise<void> => deleteFile(ROOT),
};

const isOwn = (file: string) => file.startsWith(ROOT) && !file.includes('..');

async function existingPhotos(folder: string, images: unknown): Promise<Record<string, string>> {
  const existing: Record<string, string> = {};
  for (const [path, file] of Object.entries(isRecord(images) ? images : {})) {
    if (typeof file !== 'string' || !isOwn(file) || !file.startsWith(folder)) continue;
    if (await dossierCacheFiles.exists(file)) existing[path] = file;
  }
  return existing;
}
