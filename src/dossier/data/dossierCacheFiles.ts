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

/** What the phone keeps of one account's dossier. */
export interface DossierCacheEntry {
  /** null: the driver has no dossier. */
  view: DriverOnboardingView | null;
  /** The kept file of each photo, by the path that the server gave. */
  images: Record<string, string>;
}

const ROOT = `${cacheFolder}driver-registration-v1/`;
const PHOTOS = '/drivers/me/onboarding/documents/';
const LAYOUT = 2;

const folderOf = async (userId: string) => `${ROOT}${await sha256Hex(`${API_BASE_URL}:${userId}`)}/`;
const profileIn = (folder: string) => `${folder}profile.json`;

/** The files behind the dossier cache: identity papers, which must not outlive their account on this phone. */
export const dossierCacheFiles = {
  /** null when nothing is kept, or nothing that can be used. */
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

  /** Whether a path leads to a photo that this phone can keep and show. */
  keepsPhoto: (path: string): boolean => canShowFiles && path.startsWith(PHOTOS),

  exists: async (file: string): Promise<boolean> => (await fileInfo(file)).exists,

  /**
   * `round` counts the clearings of this run: a file that an earlier round leaves behind is never taken for one of this.
   * null: the photo was not had.
   */
  async download(
    userId: string,
    path: string,
    token: string,
    round: number,
    isCleared: () => boolean,
  ): Promise<string | null> {
    const folder = await folderOf(userId);
    const file = `${folder}${await sha256Hex(path)}-${round}.jpg`;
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

  /** Deletes what was kept for every account, also by earlier runs of the app. */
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
