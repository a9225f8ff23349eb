import { useCallback, useRef, useState } from 'react';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { launchKycCamera } from '@/ui/photos/photoCapture';

/** The slot that a photo is taken for. */
export interface PhotoPlace {
  fieldKey: string;
  index: number;
}

/**
 * Takes one document photo at a time, with the camera only. A photo ends with the screen and with `subject`, which says what
 * the form is for; it is resized and without its position.
 */
export function useDossierPhoto(subject: string) {
  const begin = usePermissionAction(subject);
  const [place, setPlace] = useState<PhotoPlace | null>(null);
  const isTaking = useRef(false);

  /** `keep` gets the photo's file on the phone; it is not called when there is none. Fails when the camera does. */
  const take = useCallback(
    async (wanted: PhotoPlace, keep: (file: string) => void) => {
      if (isTaking.current) return;
      isTaking.current = true;
      setPlace(wanted);
      const { signal, shouldContinue } = begin();
      try {
        const photo = await launchKycCamera({ signal, shouldContinue });
        if (photo && shouldContinue()) keep(photo.uri);
      } catch (error) {
        if (shouldContinue()) throw error;
      } finally {
        isTaking.current = false;
        setPlace(null);
      }
    },
    [begin],
  );

  return { place, take, isTaking: () => isTaking.current };
}
