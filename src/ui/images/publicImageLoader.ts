/*
 * Finds the local file of a picture and asks the server when the kept copy is no longer fresh.
 * `loadPublicImage` looks the address up in the index, offers a stale copy at once, and leaves the
 * network to `refresh`. That ends in `confirm` for a 304 or in `store` for a new body; both touch
 * the index only inside `changeImageIndex` and look at the abort signal again there. `pausedUntil`
 * is shared by the calls and holds back addresses that failed or may not be stored.
 */
import { sha256Hex } from '@/platform/crypto';
import { deleteFile, moveFile, writeBase64 } from '@/platform/files';
import { pictureSize } from '@/platform/pictures';
import {
  changeImageIndex,
  dropImage,
  findImage,
  imageCacheActivity,
  imageFile,
  keepImage,
  MAX_ETAG_LENGTH,
  MAX_FRESH_MS,
  MAX_IMAGE_BYTES,
  MAX_MODIFIED_LENGTH,
  type PublicImageCacheEntry,
  prepareImageIndex,
  writeIndex,
} from './publicImageIndex';
import { type ResourceCachePolicy, resourceCachePolicy } from './resourceCachePolicy';

const DOWNLOAD_LIMIT_MS = 12_000;
const PAUSE_AFTER_FAILURE_MS = 60_000;
const MAX_PAUSES = 128;
const MAX_PIXELS = 4096 * 4096;

/**
 * From address to the clock time at which it may be requested again. The Map's insertion order
 * matters: `pause` uses it to find the oldest one.
 */
const pausedUntil = new Map<string, number>();
let downloadCount = 0;

/**
 * The local file of a public picture, or null if the caller has to load it from the network itself. `showMeanwhile`
 * receives an older file that may be shown while the server is asked. After `abort` was aborted, by the caller or by
 * the time limit, the answer must be ignored.
 */
export async function loadPublicImage(
  url: string,
  abort: AbortController,
  showMeanwhile: (file: string) => void,
): Promise<string | null> {
  const { signal } = abort;
  let kept: PublicImageCacheEntry | undefined;
  // A function, because `kept` is set later. If preparing or searching the index throws, `kept` is
  // still undefined and this gives null.
  const olderFile = () => (kept?.staleAllowed ? imageFile(kept.file) : null);
  try {
    await prepareImageIndex();
    if (signal.aborted) return null;
    kept = await findImage(url);
    if (signal.aborted) return null;
    // With `freshMs` 60,000, a picture confirmed 59 s ago is returned without a request, and one
    // confirmed 60 s ago is not.
    if (kept && Date.now() - kept.validatedAt < kept.freshMs) {
      imageCacheActivity.hits++;
      return imageFile(kept.file);
    }
    const older = olderFile();
    if (older) showMeanwhile(older);
    if (Date.now() < (pausedUntil.get(url) ?? 0)) return older;
    imageCacheActivity.misses++;
    return await refresh(url, kept, abort);
  } catch {
    // Both a caller that left and the time limit in `refresh` arrive here. Neither counts as a
    // failure nor starts a pause.
    if (signal.aborted) return null;
    imageCacheActivity.failures++;
    pause(url);
    return olderFile();
  }
}

async function refresh(url: string, kept: PublicImageCacheEntry | undefined, abort: AbortController) {
  const timer = setTimeout(() => abort.abort(), DOWNLOAD_LIMIT_MS);
  try {
    const answer = await ask(url, kept, abort.signal);
    const policy = resourceCachePolicy(answer.headers, MAX_FRESH_MS);
    // Checked before the status, so a 304 that forbids storing also removes the kept file. Null
    // then leaves the loading to the caller.
    if (!policy.storable) {
      await changeImageIndex(() => dropImage(url));
      pause(url);
      return null;
    }
    // A 304 without a kept picture goes on to `store`, where `readImage` refuses it because the
    // status is not 200.
    if (answer.status === 304 && kept) return await confirm(kept, answer, policy, abort.signal);
    const file = await store(url, answer, policy, abort.signal);
    pausedUntil.delete(url);
    return file;
  } finally {
    clearTimeout(timer);
  }
}

async function ask(url: string, kept: PublicImageCacheEntry | undefined, signal: AbortSignal) {
  const headers: Record<string, string> = { 'Cache-Control': 'no-cache' };
  // Only one condition is sent, and the ETag goes first. With neither, the server has no condition
  // to answer with a 304.
  if (kept?.etag) headers['If-None-Match'] = kept.etag;
  else if (kept?.modified) headers['If-Modified-Since'] = kept.modified;
  const answer = await fetch(url, { headers, credentials: 'omit', redirect: 'error', signal });
  // Some phones follow redirects in spite of `redirect: 'error'`.
  if (answer.url !== url) throw new Error('Unexpected image response URL');
  return answer;
}

function confirm(kept: PublicImageCacheEntry, answer: Response, policy: ResourceCachePolicy, signal: AbortSignal) {
  return changeImageIndex(async () => {
    if (signal.aborted) return null;
    kept.validatedAt = kept.usedAt = Date.now();
    // Without this header the earlier limits stay. A picture kept with `freshMs` 60,000 would
    // otherwise rise to the 15-minute cap after a bare 304.
    if (answer.headers.has('Cache-Control')) {
      kept.freshMs = policy.freshMs;
      kept.staleAllowed = policy.staleAllowed;
    }
    await writeIndex();
    imageCacheActivity.notModified++;
    return imageFile(kept.file);
  });
}

async function store(url: string, answer: Response, policy: ResourceCachePolicy, signal: AbortSignal) {
  const body = await readImage(answer);
  imageCacheActivity.downloads++;
  imageCacheActivity.downloadedBytes += body.length;

  // The counter keeps two downloads of one address apart even within the same millisecond. The
  // name must match the pattern in `isEntry`, or the entry is lost at the next start.
  const name = `${await sha256Hex(url)}-${Date.now()}-${++downloadCount}.img`;
  const partial = imageFile(`${name}.part`);
  try {
    await writeBase64(partial, toBase64(body));
    const { width, height } = await pictureSize(partial);
    // Written as a negation so that NaN is refused too. 4096 × 4096 just passes; 8192 × 2049 does
    // not, however few bytes the file has.
    if (!(width > 0 && height > 0 && width * height <= MAX_PIXELS)) throw new Error('Invalid image dimensions');
    return await changeImageIndex(async () => {
      if (signal.aborted) return null;
      await moveFile(partial, imageFile(name));
      // The abort may come during the move. No index entry names the file yet, so it is deleted
      // here.
      if (signal.aborted) {
        await deleteFile(imageFile(name));
        return null;
      }
      await keepImage({
        url,
        file: name,
        bytes: body.length,
        validatedAt: Date.now(),
        usedAt: Date.now(),
        freshMs: policy.freshMs,
        staleAllowed: policy.staleAllowed,
        etag: shortHeader(answer, 'ETag', MAX_ETAG_LENGTH),
        modified: shortHeader(answer, 'Last-Modified', MAX_MODIFIED_LENGTH),
      });
      return imageFile(name);
    });
  } finally {
    // After a successful move nothing is left under this name. An error here must not replace the
    // result or the first error.
    await deleteFile(partial).catch(() => undefined);
  }
}

async function readImage(answer: Response) {
  if (answer.status !== 200) throw new Error('Image request failed');
  const type = answer.headers.get('Content-Type') ?? '';
  if (!/^image\/(?:png|jpeg|webp|gif)\s*(?:;|$)/i.test(type.trim())) throw new Error('Invalid image type');
  // Refuses a large picture before its body is read. A missing header counts as 0 and passes, so
  // the real length is checked below.
  if (Number(answer.headers.get('Content-Length')) > MAX_IMAGE_BYTES) {
    throw new Error('Image too large for optional cache');
  }
  const body = new Uint8Array(await answer.arrayBuffer());
  if (body.length < 1 || body.length > MAX_IMAGE_BYTES) throw new Error('Invalid image size');
  return body;
}

function shortHeader(answer: Response, name: string, most: number) {
  const value = answer.headers.get(name);
  // A value that is too long is left out, since `isEntry` would reject the whole entry for it at
  // the next start.
  return value && value.length <= most ? value : undefined;
}

/** After a failure the address is not requested for a while. Only the newest pauses are remembered. */
function pause(url: string) {
  // Setting an existing key would keep its old place. Deleting it first moves it to the end, so
  // the first key is the oldest pause.
  pausedUntil.delete(url);
  pausedUntil.set(url, Date.now() + PAUSE_AFTER_FAILURE_MS);
  const [oldest] = pausedUntil.keys();
  if (oldest && pausedUntil.size > MAX_PAUSES) pausedUntil.delete(oldest);
}

function toBase64(bytes: Uint8Array) {
  const CHUNK = 0x8000; // more arguments at once overflow the stack
  let text = '';
  // `btoa` needs one character per byte. A picture of 2 MiB takes 64 rounds; the text is encoded
  // only once it is whole, so the chunk size needs no multiple of three.
  for (let i = 0; i < bytes.length; i += CHUNK) text += String.fromCharCode(...bytes.subarray(i, i + CHUNK));
  return btoa(text);
}
