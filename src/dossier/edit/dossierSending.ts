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

/** A form that changes the dossier, as far as sending needs to know it. `useDossierSending` makes it for each of them. */
export interface SendingForm {
  /** The dossier on which the entries rest: they are sent as changes of it. */
  base(): DriverOnboardingView;
  /** The dossier as the screen has it. */
  newest(): DriverOnboardingView;
  /** The form has read a newer one: the screen takes it, too. */
  onRead(view: DriverOnboardingView): void;
  /** Lets the entries rest on another reading. True: that has closed a field with an entry, and the form has told the driver. */
  moveOnto(view: DriverOnboardingView): boolean;
  /** The fields that the driver may change, and whose entries differ from that dossier. */
  changedKeys(): string[];
  /** What to send; photos of the phone by their files. Throws `driverDossierValidationError` when it is not fit to send. */
  changes(): DossierChange[];
  /** Notes where a photo of the phone lies on the server: it is not uploaded again. */
  noteUploaded(file: string, path: string): void;
  /** The section of the registration that is sent, if it is a whole one. */
  section?: string;
}

/** Keeps the last send for as long as nobody knows whether it was saved. */
export interface OpenSubmission {
  get(): DossierSubmission | null;
  set(submission: DossierSubmission | null): void;
}

/** How often one press sends what got lost on the way. */
export const MOST_ATTEMPTS = 3;

/**
 * What one press does. Answers the dossier that holds the entries; null when there was only an earlier send to settle, and it
 * was not saved. The server takes changes only of the dossier as it is: whatever gets lost on the way, a press makes one
 * revision at most.
 */
export async function sendDossierChanges(
  form: SendingForm,
  open: OpenSubmission,
  emailVerificationProof?: string,
): Promise<DriverOnboardingView | null> {
  const hadSubmission = open.get() !== null;
  const mustCatchUp =
    hadSubmission ||
    form.changes().some((change) => !change.fingerprint) || // of a field that an older reading does not know
    form.newest().revision > form.base().revision;
  const savedBefore = mustCatchUp ? await catchUp(form, open) : null;
  if (savedBefore) return savedBefore;

  for (let attempt = 1; ; attempt += 1) {
    const changes = await uploadDossierPhotos(form.changes(), form.noteUploaded);
    if (!changes.length) {
      open.set(null);
      if (!hadSubmission || form.changedKeys().length) throw unconfirmed(); // the dossier does not take them any more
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
    const saved = await catchUp(form, open);
    if (saved) return saved;
    // Not saved: it got lost on the way, or an operator has decided on other fields meanwhile. The same changes can be sent
    // once more, because the server takes only one of two for the same revision.
    const isOutdated = form.base().revision > revision;
    if (attempt === MOST_ATTEMPTS || !(wasLost || isOutdated)) throw unconfirmed();
  }
}

/**
 * Reads the dossier and lets the entries rest on it. Answers it when it holds the last send and all that was entered. Fails
 * when the fields to be sent have been changed elsewhere: the driver sees them before anything is sent.
 */
async function catchUp(form: SendingForm, open: OpenSubmission): Promise<DriverOnboardingView | null> {
  const before = form.base();
  const entered = form.changedKeys();
  const view = await readDossierAgain(form, open);
  if (settleDossierSubmission(form, open, view)) return view;
  if (form.base() === view) return null; // it was the driver's own send that changed it
  form.moveOnto(view);
  const keys = [...form.changes().map(({ fieldKey }) => fieldKey), ...entered];
  if (wasChangedElsewhere(before, view, keys)) throw unconfirmed();
  return null;
}

/**
 * What a newer dossier tells of the last send, wherever it comes from. True: it was saved, and nothing has been entered
 * since. Where more was entered, the entries rest on that dossier now.
 */
export function settleDossierSubmission(form: SendingForm, open: OpenSubmission, view: DriverOnboardingView): boolean {
  const submission = open.get();
  if (!submission || view.revision <= submission.revision) return false;
  open.set(null); // what is not saved by now never will be: the server refuses changes of an older revision
  if (!driverDossierSubmissionWasSaved(view, submission)) return false;
  const hasClosedEntry = form.moveOnto(view);
  return !hasClosedEntry && form.changedKeys().length === 0;
}

/** The dossier as the server has it now. Fails when that is another one, or older than what the app has seen. */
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

/** Uploads the photos that are still on the phone, one after the other, and names them by their paths on the server. */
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

/** Answers where the photo lies on the server; one that is there already is not sent again. */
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

/** The server has decided, and will not save the changes. */
export const isRefusal = (error: unknown): boolean =>
  wasRefused(error) && ![409, 429].includes(answerStatus(error) ?? 0);

/** Shown as the form's own text. */
const unconfirmed = () => new Error(DRIVER_DOSSIER_SUBMISSION_UNCONFIRMED);
