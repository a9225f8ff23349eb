import { fieldsOf, requireRecord } from '@/core/api/answerFields';
import { flag, isRecord, list, number, type Readers, readText, record, text, time } from '@/core/api/readFields';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import { readNumber } from '@/rides/record/priceSummary';
import type { RideTransportContract } from '@/rides/record/rideAnswers';

/** Reads the contract from an answer. Throws if the answer is empty. */
export const readContract = (answer: unknown): RideTransportContract =>
  requireRecord(answer, (value) => (Object.keys(fieldsOf(value)).length > 0 ? record(CONTRACT)(value) : null));

/** Contracts of old rides carry amounts as texts. */
const amount = (value: unknown) => number(value === undefined ? undefined : readNumber(value));

const CONTRACT: Readers<RideTransportContract> = {
  contractCode: text,
  revision: text,
  status: text,
  schema: text,
  proposedAt: time,
  acceptedAt: time,
  completedAt: time,
  createdAt: time,
  cancellation: record({ reason: text }),
  legacyReconstructed: flag,
  carrier: record({
    name: text,
    address: text,
    phone: text,
    taxCode: text,
    representative: text,
    representativeId: text,
    frameworkContractCode: text,
    frameworkContractDate: time,
  }),
  passenger: record({ name: text, phone: text, identityNumber: text, address: text, passengerCount: number }),
  passengerList: list((value) =>
    isRecord(value)
      ? { fullName: readText(value.fullName) ?? '', birthYear: number(value.birthYear) ?? undefined }
      : null,
  ),
  itinerary: record({
    pickupAddress: text,
    intermediateDestinationAddress: text,
    dropoffAddress: text,
    dropoffChangeHistory: (value) => value as never, // `rideDropoffHistoryRows` checks it
    distanceKm: number,
    scheduledAt: time,
    durationMin: number,
    expectedStartAt: time,
    expectedEndAt: time,
    actualStartAt: time,
    actualEndAt: time,
  }),
  driver: record({ name: text, phone: text, licenseNumber: text, vehicleType: text, licensePlate: text }),
  vehicle: record({
    type: text,
    licensePlate: text,
    brand: text,
    model: text,
    color: text,
    manufactureYear: amount,
    seatCount: amount,
  }),
  payment: record({
    method: text<PaymentMethod | 'WALLET'>,
    fareAmount: amount,
    discountAmount: amount,
    dropoffChangeCount: number,
    referralWalletAmount: amount,
    cashAmount: amount,
    contractValue: amount,
    vatIncluded: flag,
    includedVatPercent: amount,
    includedVatAmount: amount,
    priceSummary: record({
      routeFareListVnd: amount,
      routeFareAmountVnd: amount,
      dropoffChangeFeeTotalVnd: amount,
      otherFeesVnd: amount,
      displayFees: list((value) =>
        isRecord(value) ? { label: readText(value.label) ?? '', amountVnd: amount(value.amountVnd) } : null,
      ),
    }),
  }),
  terms: list(readText),
  responsibilities: record({
    passenger: text,
    driver: text,
    carrier: text,
    complaintChannel: text,
    compensation: text,
  }),
};
