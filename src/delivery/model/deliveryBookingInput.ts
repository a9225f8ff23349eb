import type { PlacePoint } from '@/rides/record/ride';
import type { DeliveryDraft } from './deliveryDraft';
import type { DeliveryCreateRequest, DeliveryEstimateRequest, DeliveryPlace } from './deliveryRequests';
import { parseVndInput } from './vndInput';

/** The limits for this rider with the chosen service level. Null if the server names none. */
export interface DeliveryLimits {
  maxWeightKg: number | null;
  codAvailable: boolean;
  maxCodVnd: number | null;
  /** Parcels of the level may share a route. */
  batchAvailable: boolean;
}

/** The request, or the errors by field, in the order of the form. */
type Checked<Value, Field extends string> =
  { ok: true; value: Value } | { ok: false; fieldErrors: Partial<Record<Field, string>> };

const DIMENSION_NAMES = { lengthCm: 'Chiều dài', widthCm: 'Chiều rộng', heightCm: 'Chiều cao' } as const;
type Dimension = keyof typeof DIMENSION_NAMES;
const DIMENSIONS = Object.keys(DIMENSION_NAMES) as Dimension[];

type DeliveryEstimateField = 'pickup' | 'dropoff' | 'weightKg' | 'codAmountVnd' | Dimension;
type DeliveryCreateField = 'senderName' | 'senderPhone' | 'recipientName' | 'recipientPhone' | 'description' | 'note';

const MAX_WEIGHT_KG = 100;
const MAX_DIMENSION_CM = 200;

/** Whether the parcel may share a route. If the rider has not chosen yet, typed dimensions count as a yes. */
export const deliveryBatchOptedIn = ({ batchOptIn, dimensions }: DeliveryDraft): boolean =>
  batchOptIn ?? DIMENSIONS.some((dimension) => dimensions[dimension].trim() !== '');

/** Equal drafts must give equal JSON, because a quote belongs to the JSON of its request. */
export function deliveryEstimateInput(
  draft: DeliveryDraft,
  limits: DeliveryLimits,
): Checked<DeliveryEstimateRequest, DeliveryEstimateField> {
  const { serviceLevel, feePayer, codEnabled } = draft;
  const { maxWeightKg, codAvailable, maxCodVnd, batchAvailable } = limits;
  const errors: Partial<Record<DeliveryEstimateField, string>> = {};

  const pickup = usablePlace(draft.pickup);
  if (!pickup) errors.pickup = 'Chọn địa chỉ lấy hàng.';
  const dropoff = usablePlace(draft.dropoff);
  if (!dropoff) errors.dropoff = 'Chọn địa chỉ giao hàng.';

  const weightKg = decimal(draft.weightKg);
  if (!isWithin(weightKg, maxWeightKg ?? MAX_WEIGHT_KG)) {
    errors.weightKg = `Nhập trọng lượng hợp lệ${maxWeightKg === null ? '' : `, tối đa ${maxWeightKg} kg`}.`;
  }

  const codVnd = codAvailable ? parseVndInput(draft.codAmountVnd) : null;
  if (codEnabled && (codVnd === null || (maxCodVnd !== null && codVnd > maxCodVnd))) {
    errors.codAmountVnd = 'Kiểm tra quyền COD và số tiền trong hạn mức, hoặc tắt COD.';
  }

  const allowBatch = serviceLevel === 'FOUR_HOUR' && batchAvailable && deliveryBatchOptedIn(draft);
  const [lengthCm, widthCm, heightCm] = DIMENSIONS.map((dimension) => {
    const size = decimal(draft.dimensions[dimension]);
    if (allowBatch && !isWithin(size, MAX_DIMENSION_CM)) {
      errors[dimension] = `${DIMENSION_NAMES[dimension]} phải lớn hơn 0 và tối đa ${MAX_DIMENSION_CM} cm.`;
    }
    return size;
  });

  if (!pickup || !dropoff || Object.keys(errors).length > 0) return { ok: false, fieldErrors: errors };
  const value: DeliveryEstimateRequest = { serviceLevel, pickup, dropoff, weightKg, feePayer, allowBatch };
  if (allowBatch) value.dimensions = { lengthCm, widthCm, heightCm };
  if (codEnabled && codVnd !== null) value.cod = { mode: 'DRIVER_ADVANCE', amountVnd: codVnd };
  return { ok: true, value };
}

/** The request of the quote, with the contacts and the parcel. The caller adds the fee that the rider agrees to. */
export function deliveryCreateInput(
  draft: DeliveryDraft,
  estimate: DeliveryEstimateRequest,
): Checked<Omit<DeliveryCreateRequest, 'expectedFeeVnd'>, DeliveryCreateField> {
  const sender = trimmed(draft.sender);
  const recipient = trimmed(draft.recipient);
  const { description, note } = trimmed({ description: draft.description, note: draft.note });
  const errors: Partial<Record<DeliveryCreateField, string>> = {};

  if (!isName(sender.name)) errors.senderName = 'Nhập tên người gửi, tối đa 100 ký tự.';
  if (!isPhone(sender.phone)) errors.senderPhone = 'Nhập số điện thoại hợp lệ của người gửi.';
  if (!isName(recipient.name)) errors.recipientName = 'Nhập tên người nhận, tối đa 100 ký tự.';
  if (!isPhone(recipient.phone)) errors.recipientPhone = 'Nhập số điện thoại hợp lệ của người nhận.';
  if (description.length < 2 || description.length > 200) {
    errors.description = 'Mô tả hàng cần từ 2 đến 200 ký tự.';
  }
  if (note.length > 200) errors.note = 'Ghi chú giao hàng tối đa 200 ký tự.';

  if (Object.keys(errors).length > 0) return { ok: false, fieldErrors: errors };
  return { ok: true, value: { ...estimate, sender, recipient, description, note } };
}

/**
 * Only the position and the address. With the accuracy and time of the measurement, the same place would look like
 * another one.
 */
function usablePlace(place: PlacePoint | null): DeliveryPlace | null {
  if (!place || place.address.trim().length < 3) return null;
  const { lat, lng, address } = place;
  return Math.abs(lat) <= 90 && Math.abs(lng) <= 180 ? { lat, lng, address } : null;
}

/** Reads "1,5" as 1.5. NaN if the text is not a number. */
const decimal = (text: string): number => Number(text.trim().replace(',', '.'));

const isWithin = (value: number, maximum: number) => value > 0 && value <= maximum;

const isName = (text: string) => text.length > 0 && text.length <= 100;
const isPhone = (text: string) => /^(?:0|\+84)[35789][0-9]{8}$/.test(text);

const trimmed = <Texts extends Record<keyof Texts, string>>(texts: Texts): Texts =>
  Object.fromEntries(Object.entries<string>(texts).map(([field, text]) => [field, text.trim()])) as Texts;
