import type { DeliveryLimits } from './deliveryBookingInput';
import type { DeliveryCapabilities, DeliveryLevel } from './deliveryRecords';

/** What the service offers the rider at the moment. */
export type DeliveryTerms = Pick<DeliveryCapabilities, 'available' | 'maxWeightKg' | 'levels' | 'cod'>;

const entryOf = ({ levels }: DeliveryTerms, level: DeliveryLevel) =>
  levels.find(({ serviceLevel }) => serviceLevel === level);

/** Whether the rider may choose the level. */
export const isLevelOffered = (terms: DeliveryTerms, level: DeliveryLevel): boolean =>
  entryOf(terms, level)?.available ?? (level === 'INSTANT' && terms.available);

/** Whether a parcel of this level can be booked now. */
export const isLevelOpen = (terms: DeliveryTerms, level: DeliveryLevel): boolean =>
  terms.available && isLevelOffered(terms, level);

export function bookingLimits(terms: DeliveryTerms, level: DeliveryLevel): DeliveryLimits {
  const entry = entryOf(terms, level);
  const { cod } = terms;
  return {
    maxWeightKg: entry?.maxWeightKg ?? terms.maxWeightKg,
    codAvailable: Boolean(cod?.riderEligible && (level === 'INSTANT' ? cod.instant : cod.fourHour)),
    maxCodVnd: cod?.maxPerOrderVnd ?? null,
    batchAvailable: entry?.batchAvailable ?? false,
  };
}
