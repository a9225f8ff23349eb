import type { LatLng } from '@/core/geo/geoMath';
import type { ListPage } from '@/core/screen/listPages';
import type { DeliveryFeePayer, DeliveryLevel, DeliveryOrder } from './deliveryRecords';

export interface DeliveryPlace extends LatLng {
  address: string;
}

export interface DeliveryEstimateRequest {
  serviceLevel: DeliveryLevel;
  pickup: DeliveryPlace;
  dropoff: DeliveryPlace;
  weightKg: number;
  feePayer: DeliveryFeePayer;
  /** The parcel may share a route. */
  allowBatch: boolean;
  /** Only if `allowBatch` is true. */
  dimensions?: { lengthCm: number; widthCm: number; heightCm: number };
  /** Only with cash on delivery. */
  cod?: { mode: 'DRIVER_ADVANCE'; amountVnd: number };
}

export interface DeliveryContact {
  name: string;
  phone: string;
}

export interface DeliveryCreateRequest extends DeliveryEstimateRequest {
  sender: DeliveryContact;
  recipient: DeliveryContact;
  description: string;
  note: string;
  /** The fee that the rider has agreed to. */
  expectedFeeVnd: number;
}

export type DeliveryAction =
  | 'ARRIVE_PICKUP'
  | 'PICKUP'
  | 'ARRIVE_DROPOFF'
  | 'DELIVER'
  | 'CONFIRM_RETURN'
  | 'CONFIRM_FEE'
  | 'REPORT_ISSUE'
  | 'CANCEL';

export interface DeliveryCommand {
  action: DeliveryAction;
  /** The driver took the fee in cash with this step. */
  cashCollected: boolean;
  /** Empty for an ordinary step. */
  reason: string;
  /** The version of the order that the user saw. */
  expectedVersion: number;
  /** Only for an order with cash on delivery. */
  codVersion?: 1;
  /** The parcel changes hands although the money is unclear. */
  codUnpaidHandover?: true;
  /** Only from a driver whose order is in a run. */
  expectedRunVersion?: number;
  /** The same for each repetition, so that the server carries out the command once. */
  key: string;
}

export type DeliveryHistoryPage = ListPage<DeliveryOrder>;
