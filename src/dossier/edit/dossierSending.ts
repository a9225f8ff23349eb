import { isCancel } from 'axios';
import { driverApplicationService } from '@/auth/driver/driverApplicationService';
import { answerStatus, isApiConnectionError, wasRefused } from '@/core/api/apiErrors';
import { lastingRequest, lastingUpload, waitUntilAwake } from '@/core/network/lastingRequest';
import { driverService } from '@/rides/service/driverService';
import { DRIVER_DOSSIER_SUBMISSION_UNCONFIRMED, driverDossierSubmissionWasSaved } from '../data/dossierSubmission';
import { driverOnboardingService } from '../data/driverOnboardingService';
import type { DossierChange, DossierSubmission, DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_BANK_QR_REVIEW_KEY } from '../fields/fieldKeys';
import { wasChangedElsewhere } from '../rules/changedElsewhere';

/** What sending needs from a form. `useDossierSending` creates it for each of them. */
export interface SendingForm {
  /** The dossier that the entries are compared with. They are sent as changes of it. */
  base(): DriverOnboardingView;
  /** The screen's current dossier. */
  newest(): DriverOnboardingView;
  /** Called with a newer dossier that was read, so that the screen takes it, too. */
  onRead(view: DriverOnboardingView): void;
  /**
   * Bases the form on a newer dossier. Returns true if that has closed a field with an entry; the driver has been told
   * then.
   */
  moveOnto(view: DriverOnboardingView): boolean;
  /** The keys of fields whose entry differs from `base()`, without those that the driver may not change. */
  changedKeys(): string[];
  /**
   * The changes to send. New photos are named by their files on the phone. Throws `driverDossierValidationError` if
   * there are errors.
   */
  changes(): DossierChange[];
  /** Notes the path of an uploaded photo on the server, so that it is not uploaded again. */
  noteUploaded(file: string, path: string): void;
  /** The registration section, if the form sends a whole one. */
  section?: string;
}

/** Holds the last send until it is known whether it was saved. */
export interface OpenSubmission {
  get(): DossierSubmission | null;
  set(submission: DossierSubmission | null): void;
}

/** How often one press sends changes that did not arrive. */
export const MOST_ATTEMPTS = 3;

/**
 * Sends the changes after a press, and returns the dossier that contains them. Returns null if there was only an
 * earlier send to check, and it was not saved.
 * The server accepts changes only for its current revision. So one press creates one revision at most, even if requests
 * or answers get lost.
 */
export async function sendDossierChanges(
  form: SendingForm,
  open: OpenSubmission,
  emailVerificationProof?: string,
): Promise<DriverOnboardingView | null> {
  const hadSubmission = open.get() !== null;
  const mustCheckServer =
    hadSubmission ||
    form.changes().some((change) => !change.fingerprint) || // a field that did not exist when the dossier was read
    form.newest().revision > form.base().revision;
  const savedBefore = mustCheckServer ? await checkServer(form, open) : null;
  if (savedBefore) return savedBefore;

  for (let attempt = 1; ; attempt += 1) {
    const changes = await uploadDossierPhotos(form.changes(), form.noteUploaded);
    if (!changes.length) {
      open.set(null);
      if (!hadSubmission || form.changedKeys().length) throw unconfirmed(); // the dossier no longer accepts the entries
      return null;
    }
    const { revision } = form.base();
    open.set({ revision, changes });
    let wasLost = false;
    try {
      const view = await lastingRequest((signal) =>
        driverOnboardingService.resubmit(revision, changes, signal, emailVerificationProof, form.section),
      );
      open.set(null);
      return view;
    } catch (error) {
      if (isRefusal(error)) {
        open.set(null);
        throw error;
      }
      await waitUntilAwake(error);
      wasLost = isApiConnectionError(error);
    }
    const saved = await checkServer(form, open);
    if (saved) return saved;
    // The changes were not saved: they did not arrive, or an operator has decided on other fields since. They can be
    // sent again, because the server accepts only one send for each revision.
    const isOutdated = form.base().revision > revision;
    if (attempt === MOST_ATTEMPTS || !(wasLost || isOutdated)) throw unconfirmed();
  }
}

/**
 * Reads the dossier again, and bases the form on it. Returns it if it contains the last send and all entries. Throws if
 * the fields to be sent have changed elsewhere: the driver must see that before anything is sent.
 */
async function checkServer(form: SendingForm, open: OpenSubmission): Promise<DriverOnboardingView | null> {
  const before = form.base();
  const entered = form.changedKeys();
  const view = await readDossierAgain(form, open);
  if (settleDossierSubmission(form, open, view)) return view;
  if (form.base() === view) return null; // the change was the driver's own send
  form.moveOnto(view);
  const keys = [...form.changes().map(({ fieldKey }) => fieldKey), ...entered];
  if (wasChangedElsewhere(before, view, keys)) throw unconfirmed();
  return null;
}

/**
 * Finds out from a newer dossier what became of the last send. Returns true if it was saved and nothing was entered
 * since. If more was entered, the form is based on that dossier now.
 */
export function settleDossierSubmission(form: SendingForm, open: OpenSubmission, view: DriverOnboardingView): boolean {
  const submission = open.get();
  if (!submission || view.revision <= submission.revision) return false;
  // if it is not saved by now, it never will be, because the server refuses changes of an older revision
  open.set(null);
  if (!driverDossierSubmissionWasSaved(view, submission)) return false;
  const hasClosedEntry = form.moveOnto(view);
  return !hasClosedEntry && form.changedKeys().length === 0;
}

/**
 * Reads the dossier from the server. Throws if it is another application, or an older revision than the app has seen.
 */
async function readDossierAgain(form: SendingForm, open: OpenSubmission): Promise<DriverOnboardingView> {
  const view = await lastingRequest((signal) => driverOnboardingService.getMine(signal)).catch((error) => {
    throw open.get() && !isCancel(error) ? unconfirmed() : error;
  });
  const { applicationId, revision } = form.base();
  const isNewest = view?.applicationId === applicationId && view.revision >= Math.max(revision, form.newest().revision);
  if (!view || !isNewest) throw unconfirmed();
  form.onRead(view);
  return view;
}

/**
 * Uploads the photos that are still on the phone, one after the other, and replaces their files by their paths on the
 * server.
 */
async function uploadDossierPhotos(
  changes: DossierChange[],
  noteUploaded: (file: string, path: string) => void,
): Promise<DossierChange[]> {
  const uploaded: DossierChange[] = [];
  for (const change of changes) {
    if (!Array.isArray(change.value)) {
      uploaded.push(change);
      continue;
    }
    const paths: string[] = [];
    for (const photo of change.value) {
      const path = await uploadDossierPhoto(change.fieldKey, photo);
      if (path !== photo) noteUploaded(photo, path);
      paths.push(path);
    }
    uploaded.push({ ...change, value: paths });
  }
  return uploaded;
}

/** Returns the path of the photo on the server. A photo that is there already is not uploaded again. */
export async function uploadDossierPhoto(fieldKey: string, file: string): Promise<string> {
  if (isOnServer(file)) return file;
  const isBankQr = fieldKey === DRIVER_BANK_QR_REVIEW_KEY;
  const path = await lastingUpload<unknown>((signal) =>
    isBankQr
      ? driverService.uploadBankQr(file, 'image/jpeg', signal)
      : driverApplicationService.uploadImage(file, 'image/jpeg', signal),
  );
  if (!isOnServer(path)) throw new Error('The upload was answered without the path of the photo.');
  return path;
}

const isOnServer = (photo: unknown): photo is string => typeof photo === 'string' && photo.startsWith('/uploads/');

/** Whether the server has refused the changes for good. */
export const isRefusal = (error: unknown): boolean =>
  wasRefused(error) && ![409, 429].includes(answerStatus(error) ?? 0);

/** For this error the form shows its own text. */
const unconfirmed = () => new Error(DRIVER_DOSSIER_SUBMISSION_UNCONFIRMED);
