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
  /** Needed if the parcel may share a route. */
  dimensions: { lengthCm: string; widthCm: string; heightCm: string };
  /** Whether the parcel may share a route. Absent if the rider has not chosen yet. */
  batchOptIn?: boolean;
  codEnabled: boolean;
  codAmountVnd: string;
  /**
   * The account's phone number, as the form has last seen it. While it is absent, the form fills in the account as the
   * sender. That happens only once: if the rider clears the fields, they stay empty.
   */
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
