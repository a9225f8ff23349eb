import { useRef, useState } from 'react';
import { uploadRegistrationImage } from '@/auth/registration/uploadRegistrationImage';
import { extractApiError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import { showAlert } from '@/platform/alert';
import { interruptedKycPhoto, launchKycCamera, launchPhoneSubscriberProofLibrary } from '@/ui/photos/photoCapture';

/** A photo of the text message in which the phone company names the owner of a number. */
export interface SubscriberProofPhoto {
  /** On this phone. */
  uri: string;
  /** On the server. */
  url: string;
}

/** "choosing": the camera or the library covers the app. */
type ProofStep = 'choosing' | 'uploading' | null;

export interface SubscriberProof {
  photo: SubscriberProofPhoto | null;
  step: ProofStep;
  takePhoto(): void;
  choosePhoto(): void;
  remove(): void;
}

const UPLOADS: Record<UserRole, string> = {
  rider: '/me/rider-phone-change/uploads',
  driver: '/drivers/me/phone-change/uploads',
};

/**
 * The photo for the number that the user enters. It is uploaded as soon as it is taken, and belongs to one number: the
 * caller removes it when `phone` changes, and a photo that is still being uploaded then is dropped.
 */
export function useContactSubscriberProof(role: UserRole, phone: string): SubscriberProof {
  const startPicking = usePermissionAction(phone);
  const [photo, setPhoto] = useState<SubscriberProofPhoto | null>(null);
  const [step, setStep] = useState<ProofStep>(null);
  const isPicking = useRef(false);

  const pick = async (launch: typeof launchKycCamera) => {
    if (isPicking.current) return;
    isPicking.current = true;
    const scope = startPicking();
    // An interrupted photo was taken before the app was closed, so no camera opens.
    setStep(launch === interruptedKycPhoto ? 'uploading' : 'choosing');
    try {
      const picked = await launch(scope);
      if (!picked || !scope.shouldContinue()) return;
      setStep('uploading');
      const { uri, fileName, mimeType } = picked;
      const type = mimeType ?? 'image/jpeg';
      const url = await uploadRegistrationImage(UPLOADS[role], uri, fileName ?? 'tttb.jpg', type, scope.signal);
      if (scope.shouldContinue()) setPhoto({ uri, url });
    } catch (error) {
      if (scope.shouldContinue()) showAlert('Chưa tải được ảnh', extractApiError(error, 'Vui lòng thử lại.'));
    } finally {
      isPicking.current = false;
      setStep(null);
    }
  };

  const subject = useCameraDraft(
    isValidAuthPhone(phone) ? `phone-proof:${phone}` : null,
    () => void pick(interruptedKycPhoto),
  );

  return {
    photo,
    step,
    takePhoto: () => void pick((scope) => launchKycCamera({ ...scope, draft: { subject, entries: {} } })),
    choosePhoto: () => void pick(launchPhoneSubscriberProofLibrary),
    remove: () => setPhoto(null),
  };
}
