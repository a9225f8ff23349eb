import { mediaUrl } from '@/ui/images/mediaSources';
import type { DossierPhotoSlot } from '../fields/dossierDraft';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_BANK_QR_REVIEW_KEY } from '../fields/fieldKeys';

/** The photo of the account's QR code that the dossier holds; null when it has none. */
export function bankQrDraft({ fields }: DriverOnboardingView): DossierPhotoSlot | null {
  const field = fields.find(({ key }) => key === DRIVER_BANK_QR_REVIEW_KEY);
  const value = Array.isArray(field?.value) ? field.value[0] : undefined;
  if (!value) return null;
  const address = field?.imageUrls?.[0] || value;
  return { value, display: address.startsWith('file:') ? address : mediaUrl(address) };
}
