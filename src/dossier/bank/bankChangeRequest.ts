import { isApiConnectionError } from '@/core/api/apiErrors';
import { lastingRequest, waitUntilAwake } from '@/core/network/lastingRequest';
import { driverService, isOpenChangeRequest } from '@/rides/service/driverService';
import { isRefusal, MOST_ATTEMPTS } from '../edit/dossierSending';
import type { BankAccountDraft } from './bankAccountDraft';

const REASON = 'Tài xế cập nhật ngân hàng và QR nhận tiền.';

/**
 * Asks an operator to change the bank account of a driver without a dossier. The server takes one request at a time. If
 * no answer comes, the request is looked for among those that the server has, and sent again if it is not there.
 */
export async function requestBankChange(account: BankAccountDraft, bankQr: string): Promise<void> {
  const { bankName, bankAccount, bankAccountHolder } = account;
  const changes = { bankName, bankAccount, bankAccountHolder, bankQr };
  for (let attempt = 1; ; attempt += 1) {
    try {
      await lastingRequest((signal) => driverService.requestPrivateProfileChange({ changes, reason: REASON }, signal));
      return;
    } catch (error) {
      if (isRefusal(error)) throw error;
      await waitUntilAwake(error);
      const filed = await isFiled(changes).catch(() => null);
      if (filed) return;
      if (filed === null || !isApiConnectionError(error)) throw error;
      // the form shows its own text for this
      if (attempt === MOST_ATTEMPTS) throw new Error('The request does not reach the server.');
    }
  }
}

async function isFiled(changes: Record<string, string>): Promise<boolean> {
  const requests = await lastingRequest((signal) => driverService.listProfileChangeRequests(signal));
  return requests
    .filter(isOpenChangeRequest)
    .some(({ payload }) => Object.entries(changes).every(([key, value]) => payload.privatePatch[key] === value));
}
