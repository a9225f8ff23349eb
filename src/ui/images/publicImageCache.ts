import { appState, onAppState } from '@/platform/appState';
import type { Unsubscribe } from '@/platform/types';
import { publicImageUrl } from './mediaSources';
import { changeImageIndex, dropImage, imageCacheActivity, imageFolder, prepareImageIndex } from './publicImageIndex';
import { loadPublicImage } from './publicImageLoader';

/** Receives the local file of a picture. Null: the caller has to load the address from the network itself. */
export type PublicImageListener = (file: string | null) => void;

interface Job {
  url: string;
  abort: AbortController;
  listeners: Set<PublicImageListener>;
}

const MAX_RUNNING = 2;
const MAX_WAITING = 12;

const jobs = new Map<string, Job>();
let waiting: Job[] = [];
let stopWatchingApp: Unsubscribe | null = null;

/**
 * Asks for a public picture. The listener may be called twice, with an older file first and the final answer later. If
 * the app leaves the foreground, it may not be called at all. Requests for the same address share one download.
 */
export function subscribePublicImage(address: string, listener: PublicImageListener): Unsubscribe {
  const job = canCache(address) ? (runningJob(address) ?? newJob(address)) : null;
  if (!job) {
    listener(null);
    return () => {};
  }
  const hear: PublicImageListener = (file) => listener(file); // lets the same listener be registered twice
  job.listeners.add(hear);
  startWaitingJobs();
  return () => {
    job.listeners.delete(hear);
    if (job.listeners.size === 0) cancel(job);
  };
}

/** Deletes the kept file of a picture that could not be shown. Never fails. */
export async function invalidatePublicImage(value: string): Promise<void> {
  const url = publicImageUrl(value);
  if (!url || !imageFolder) return;
  try {
    await prepareImageIndex();
    await changeImageIndex(() => dropImage(url));
  } catch {
    // The file is checked again when it is next needed.
  }
}

const canCache = (address: string) =>
  imageFolder !== null && publicImageUrl(address) === address && appState() === 'active';

function runningJob(url: string) {
  const job = jobs.get(url);
  return job && !job.abort.signal.aborted ? job : null; // a job that has timed out no longer answers
}

function newJob(url: string): Job | null {
  if (waiting.length >= MAX_WAITING) return null;
  const job = { url, abort: new AbortController(), listeners: new Set<PublicImageListener>() };
  jobs.set(url, job);
  setWaiting([...waiting, job]);
  stopWatchingApp ??= onAppState((state) => {
    if (state !== 'active') cancelAll();
  });
  return job;
}

function startWaitingJobs() {
  while (imageCacheActivity.running < MAX_RUNNING && appState() === 'active') {
    const [next, ...rest] = waiting;
    if (!next) return;
    setWaiting(rest);
    run(next);
  }
}

async function run(job: Job) {
  imageCacheActivity.running++;
  const answer = (file: string | null) => {
    if (job.abort.signal.aborted) return;
    for (const listener of [...job.listeners]) listener(file);
  };
  try {
    answer(await loadPublicImage(job.url, job.abort, answer));
  } finally {
    imageCacheActivity.running--;
    forget(job);
    startWaitingJobs();
  }
}

function cancel(job: Job) {
  job.abort.abort();
  setWaiting(waiting.filter((other) => other !== job));
  forget(job);
}

function cancelAll() {
  for (const job of [...jobs.values()]) {
    job.listeners.clear();
    cancel(job);
  }
}

function forget(job: Job) {
  if (jobs.get(job.url) === job) jobs.delete(job.url);
  if (jobs.size > 0) return;
  stopWatchingApp?.();
  stopWatchingApp = null;
}

function setWaiting(next: Job[]) {
  waiting = next;
  imageCacheActivity.queued = next.length;
}
