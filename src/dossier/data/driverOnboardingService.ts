import type { AxiosRequestConfig } from 'axios';
import { fieldsOf, rowsIn, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { answerStatus } from '@/core/api/apiErrors';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { useAuthStore } from '@/core/session/authStore';
import { type OtpRequestResult, otpRequestKey, requestOtpOnce } from '@/core/signIn/otpRequests';
import { driverService } from '@/rides/service/driverService';
import { profileService } from '@/wallet/profileService';
import {
  DRIVER_DOCUMENT_PHOTO_POLICY_HEADER,
  DRIVER_DOCUMENT_PHOTO_POLICY_VERSION,
} from '../fields/documentPhotoPolicy';
import { readDriverOnboardingView } from '../fields/dossierReader';
import type {
  DossierChange,
  DossierSampleDocument,
  DriverOnboardingView,
  DriverVehicleCategory,
} from '../fields/dossierRecords';
import { withCurrentDriverOnboardingLabels } from './onboardingLabels';

const DOSSIER = '/drivers/me/onboarding';
const LIMIT_MS = 15_000;

/**
 * The driver's dossier on the server. No request is retried here: after a send without an answer, the form finds out
 * whether it was saved.
 */
export const driverOnboardingService = {
  /** Null if the driver has no dossier. */
  async getMine(signal?: AbortSignal): Promise<DriverOnboardingView | null> {
    try {
      const answer = await request({ url: DOSSIER, params: { includeLegacy: 1 } }, signal);
      return answer ? dossierIn(answer) : null;
    } catch (error) {
      if (answerStatus(error) === 404) return null;
      throw error;
    }
  },

  /** Sends changes for review. `section`: the registration section, if the changes fill a whole one. */
  async resubmit(
    revision: number,
    changes: DossierChange[],
    signal?: AbortSignal,
    emailVerificationProof?: string,
    section?: string,
  ): Promise<DriverOnboardingView> {
    const data = { revision, changes, section, emailVerificationProof };
    const headers = { [DRIVER_DOCUMENT_PHOTO_POLICY_HEADER]: String(DRIVER_DOCUMENT_PHOTO_POLICY_VERSION) };
    return changedDossier(await request({ method: 'PATCH', url: DOSSIER, data, headers }, signal));
  },

  async getDocumentSamples(category: DriverVehicleCategory, signal?: AbortSignal): Promise<DossierSampleDocument[]> {
    const answer = await request({ url: `${DOSSIER}/document-samples/${category}` }, signal);
    return rowsIn(fieldsOf(answer).documents, readSampleDocument);
  },

  /**
   * Sends a code to the account's phone. The request goes on even if the caller stops waiting, because the server sends
   * no other code for some minutes.
   */
  requestPhoneOtp(signal?: AbortSignal): Promise<OtpRequestResult> {
    const { profile, token } = useAuthStore.getState();
    const key = otpRequestKey('onboarding-phone', 'driver', profile?.id ?? '');
    const send = async () =>
      (await request({ method: 'POST', url: `${DOSSIER}/phone/request`, data: {} })) as OtpRequestResult;
    return requestOtpOnce(key, token ?? '', send, signal);
  },

  async verifyPhoneOtp(requestId: string, code: string, signal?: AbortSignal): Promise<DriverOnboardingView> {
    const data = { requestId, code };
    return changedDossier(await request({ method: 'POST', url: `${DOSSIER}/phone/verify`, data }, signal));
  },
};

async function request(config: AxiosRequestConfig<unknown, unknown>, signal?: AbortSignal): Promise<unknown> {
  const send = (limited: AbortSignal) =>
    apiClient.request<unknown>({ ...config, timeout: LIMIT_MS, signal: limited, skipTransientReadRetry: true });
  return (await requestWithDeadline(send, LIMIT_MS, signal)).data;
}

const dossierIn = (answer: unknown) => withCurrentDriverOnboardingLabels(readDriverOnboardingView(answer));

/** The account's profiles have some data of the dossier, so their caches are cleared. */
function changedDossier(answer: unknown): DriverOnboardingView {
  driverService.invalidateProfile();
  profileService.invalidateProfile();
  return dossierIn(answer);
}

function readSampleDocument(row: unknown): DossierSampleDocument | null {
  const { documentKey, images } = fieldsOf(row);
  const key = textIn(documentKey);
  return key ? { documentKey: key, images: rowsIn(images, readSampleImage) } : null;
}

function readSampleImage(row: unknown) {
  const { id, label } = fieldsOf(row);
  const name = textIn(id);
  return name ? { id: name, label: textIn(label) ?? '' } : null;
}
