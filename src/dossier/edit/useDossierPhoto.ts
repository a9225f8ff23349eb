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
  /** Another one after each change on the server. */
  fingerprint: string;
}

/** A form with photos of documents. `Entries` is all that was typed and taken, as plain data. */
interface PhotoForm<Entries> {
  /** What the form is for: a photo ends with it. */
  subject: string;
  /** As the server has them. */
  fields: readonly FormField[];
  entries(): Entries;
  /**
   * Gets them back when the phone has ended the app behind the camera. Only what was entered into a field that the server has
   * not changed since may be used. The slot of a photo that is gone has empty texts.
   */
  resume(entries: Entries, isUnchanged: (key: string) => boolean): void;
  /** Gets the photo's file on the phone. */
  put(place: PhotoPlace, file: string): void;
}

interface Draft<Entries> {
  place: PhotoPlace;
  form: Entries;
  fingerprints: Record<string, string>;
}

/**
 * Takes one document photo at a time, with the camera only. A photo ends with the screen and with what the form is for; it is
 * resized and without its position.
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
    else deleteTakenPhotos().catch(() => {}); // nobody waits for it
  });

  /** Fails when the camera does. */
  const take = (wanted: PhotoPlace) =>
    receive(wanted, (scope) => {
      const entries: Draft<Entries> = { place: wanted, form: form.entries(), fingerprints };
      return launchKycCamera({ ...scope, draft: { subject, entries } });
    });

  return { place, take, isTaking: () => isTaking.current };
}
