import { useRef, useState } from 'react';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { deleteTakenPhotos } from '@/platform/photoFiles';
import { interruptedKycPhoto, launchKycCamera, type PickedPhoto } from '@/ui/photos/photoCapture';

/** The slot that a photo is taken for. */
interface PhotoPlace {
  fieldKey: string;
  index: number;
  /** The photo begins a new set. */
  replacesAll?: boolean;
}

interface FormField {
  key: string;
  /** Changes with each change of the field on the server. */
  fingerprint: string;
}

/** A form with photos of documents. `Entries` is all that was typed and taken, as plain data. */
interface PhotoForm<Entries> {
  /** What the form is about. If this changes, a photo that is being taken is dropped. */
  subject: string;
  /** The fields as the server has them. */
  fields: readonly FormField[];
  entries(): Entries;
  /**
   * Called with the entries if the phone has ended the app while the camera was open. Only entries of fields that have
   * not changed on the server may be used. If a photo is gone, its slot has empty texts.
   */
  resume(entries: Entries, isUnchanged: (key: string) => boolean): void;
  /** Puts the photo's file into the form. */
  put(place: PhotoPlace, file: string): void;
}

interface Draft<Entries> {
  place: PhotoPlace;
  form: Entries;
  fingerprints: Record<string, string>;
}

/**
 * Takes document photos, one at a time, and only with the camera. A photo is dropped if the driver leaves the screen or
 * the form's subject changes. It is resized, and has no position data.
 */
export function useDossierPhoto<Entries extends object>(form: PhotoForm<Entries>) {
  const begin = usePermissionAction(form.subject);
  const [place, setPlace] = useState<PhotoPlace | null>(null);
  const isTaking = useRef(false);

  const receive = async (wanted: PhotoPlace, open: (scope: PermissionActionScope) => Promise<PickedPhoto | null>) => {
    if (isTaking.current) return;
    isTaking.current = true;
    setPlace(wanted);
    const scope = begin();
    try {
      const photo = await open(scope);
      if (photo && scope.shouldContinue()) form.put(wanted, photo.uri);
    } catch (error) {
      if (scope.shouldContinue()) throw error;
    } finally {
      isTaking.current = false;
      setPlace(null);
    }
  };

  const fingerprints = Object.fromEntries(form.fields.map(({ key, fingerprint }) => [key, fingerprint]));
  const subject = useCameraDraft<Draft<Entries>>(`${form.subject}:${Object.keys(fingerprints)}`, (draft) => {
    if (isTaking.current) return;
    const isUnchanged = (key: string) => fingerprints[key] === draft.fingerprints[key];
    form.resume(draft.form, isUnchanged);
    if (isUnchanged(draft.place.fieldKey)) void receive(draft.place, interruptedKycPhoto);
    else deleteTakenPhotos().catch(() => {});
  });

  /** Rejects if the camera fails. */
  const take = (wanted: PhotoPlace) =>
    receive(wanted, (scope) => {
      const entries: Draft<Entries> = { place: wanted, form: form.entries(), fingerprints };
      return launchKycCamera({ ...scope, draft: { subject, entries } });
    });

  return { place, take, isTaking: () => isTaking.current };
}
