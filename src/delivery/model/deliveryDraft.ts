import type { PlacePoint } from '@/rides/record/ride';
import type { DeliveryFeePayer, DeliveryLevel } from './deliveryRecords';
import type { DeliveryContact } from './deliveryRequests';

/** The parcel that a rider is about to book. Numbers are texts, as typed. */
export interface DeliveryDraft {
  serviceLevel: DeliveryLevel;
  sender: DeliveryContact;
  recipient: DeliveryContact;
  pickup: PlacePoint | null;
  dropoff: PlacePoint | null;
  description: string;
  note: string;
  weightKg: string;
  feePayer: DeliveryFeePayer;
  /** For a shared route. */
  dimensions: { lengthCm: string; widthCm: string; heightCm: string };
  /** Whether the parcel may share a route; absent while the rider has not said so. */
  batchOptIn?: boolean;
  codEnabled: boolean;
  codAmountVnd: string;
  /** The account's number when it was filled in as the sender. That happens once: who empties the fields wants somebody else. */
  accountPhone?: string;
}

export const blankDraft = (): DeliveryDraft => ({
  serviceLevel: 'INSTANT',
  sender: { name: '', phone: '' },
  recipient: { name: '', phone: '' },
  pickup: null,
  dropoff: null,
  description: '',
  note: '',
  weightKg: '',
  feePayer: 'SENDER',
  dimensions: { lengthCm: '', widthCm: '', heightCm: '' },
  batchOptIn: false,
  codEnabled: false,
  codAmountVnd: '',
});
