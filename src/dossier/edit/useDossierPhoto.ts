import { useRef, useState } from 'react';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { interruptedKycPhoto, launchKycCamera, type PickedPhoto } from '@/ui/photos/photoCapture';

/** The slot that a photo is taken for. */
export interface PhotoPlace {
  fieldKey: string;
  index: number;
  /** The photo begins a new set. */
  replacesAll?: boolean;
}

/** A form with photos of documents. `Entries` is all that was typed and taken, as plain data. */
interface PhotoForm<Entries> {
  /** What the form is for: a photo ends with it. */
  subject: string;
  /** Names the state of the form's fields on the server. Entries come back only over the same. */
  basis: string;
  entries(): Entries;
  /** Gets them back when the phone has ended the app behind the camera. The slot of a photo that is gone has empty texts. */
  resume(entries: Entries): void;
  /** Gets the photo's file on the phone. */
  put(place: PhotoPlace, file: string): void;
}

interface Draft<Entries> {
  place: PhotoPlace;
  form: Entries;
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

  const subject = useCameraDraft<Draft<Entries>>(`${form.subject}:${form.basis}`, (draft) => {
    if (isTaking.current) return;
    form.resume(draft.form);
    void receive(draft.place, interruptedKycPhoto);
  });

  /** Fails when the camera does. */
  const take = (wanted: PhotoPlace) =>
    receive(wanted, (scope) => {
      const entries: Draft<Entries> = { place: wanted, form: form.entries() };
      return launchKycCamera({ ...scope, draft: { subject, entries } });
    });

  return { place, take, isTaking: () => isTaking.current };
}
