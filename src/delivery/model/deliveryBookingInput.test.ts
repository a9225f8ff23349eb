/*
 * Checks the two stages of booking a delivery. First deliveryEstimateInput turns the draft into a
 * request for a quote, or into errors by field; then deliveryCreateInput adds contacts,
 * description and note to that request. The tests start from one valid draft and change just what
 * they are about, so an expected error can be traced to its override.
 */
import { expect, test } from '@jest/globals';
import { aPlace } from '@/rides/record/testRides';
import { deliveryCreateInput, deliveryEstimateInput } from './deliveryBookingInput';
import { blankDraft, type DeliveryDraft } from './deliveryDraft';
import type { DeliveryEstimateRequest } from './deliveryRequests';

const LIMITS = { maxWeightKg: 30, codAvailable: true, maxCodVnd: 5_000_000, batchAvailable: true };
const PLACE = { lat: 10.7626, lng: 106.6822, address: '227 Nguyễn Văn Cừ, Quận 5' };
const SIZE = { lengthCm: '30', widthCm: '20,5', heightCm: '10' };

/**
 * Valid as it stands. The pickup's accuracy and sampledAt, the decimal comma and the spaces around
 * the name do not reach the requests, which hold bare places, 1.5 and "Mai".
 */
const aDraft = (draft: Partial<DeliveryDraft> = {}): DeliveryDraft => ({
  ...blankDraft(),
  pickup: aPlace({ accuracy: 12, sampledAt: 1 }),
  dropoff: aPlace(),
  weightKg: '1,5',
  sender: { name: ' Mai ', phone: '0912345678' },
  recipient: { name: 'Hùng', phone: '+84987654321' },
  description: 'Sách',
  ...draft,
});

/**
 * Returns the request or the errors, so that one toEqual covers either outcome. A maxWeightKg of
 * null means that the limits name no maximum.
 */
function estimate(draft: Partial<DeliveryDraft>, limits: Partial<typeof LIMITS | { maxWeightKg: null }> = {}) {
  const checked = deliveryEstimateInput(aDraft(draft), { ...LIMITS, ...limits });
  return checked.ok ? checked.value : checked.fieldErrors;
}

const COD = { codAmountVnd: 'Kiểm tra quyền COD và số tiền trong hạn mức, hoặc tắt COD.' };

// Several values sit just past a limit: 31 kg of 30, 5,000,001 dong of 5,000,000, 201 cm of 200.
// With maxWeightKg null, 100.5 kg is still refused, but the message names no maximum.
test.each<[string, Partial<DeliveryDraft>, Parameters<typeof estimate>[1], object]>([
  [
    'both places missing',
    { pickup: null, dropoff: null },
    {},
    { pickup: expect.any(String), dropoff: expect.any(String) },
  ],
  ['a place off the map', { pickup: aPlace({ lat: Number.NaN }) }, {}, { pickup: 'Chọn địa chỉ lấy hàng.' }],
  ['no weight', { weightKg: ' ' }, { maxWeightKg: null }, { weightKg: 'Nhập trọng lượng hợp lệ.' }],
  ['too heavy', { weightKg: '31' }, {}, { weightKg: 'Nhập trọng lượng hợp lệ, tối đa 30 kg.' }],
  ['too heavy for any level', { weightKg: '100.5' }, { maxWeightKg: null }, { weightKg: 'Nhập trọng lượng hợp lệ.' }],
  ['cash on delivery withdrawn', { codEnabled: true, codAmountVnd: '250000' }, { codAvailable: false }, COD],
  ['more cash than allowed', { codEnabled: true, codAmountVnd: '5.000.001' }, {}, COD],
  ['an unreadable amount', { codEnabled: true, codAmountVnd: '1.250,500' }, {}, COD],
  [
    'a shared route without a size',
    { serviceLevel: 'FOUR_HOUR', batchOptIn: true, dimensions: { ...SIZE, widthCm: '0', heightCm: '201' } },
    {},
    {
      widthCm: 'Chiều rộng phải lớn hơn 0 và tối đa 200 cm.',
      heightCm: 'Chiều cao phải lớn hơn 0 và tối đa 200 cm.',
    },
  ],
])('no quote for %s', (_, draft, limits, errors) => {
  expect(estimate(draft, limits)).toEqual(errors);
});

test('a quote is asked for with just what the rider has chosen', () => {
  const plain = { pickup: PLACE, dropoff: PLACE, weightKg: 1.5, feePayer: 'SENDER' };
  // Neither the unreadable amount nor the size matters here, since cash on delivery is not
  // switched on and INSTANT shares no route; both are left out of the request.
  expect(estimate({ codAmountVnd: 'abc', dimensions: SIZE })).toEqual({
    ...plain,
    serviceLevel: 'INSTANT',
    allowBatch: false,
  });
  // An undefined batchOptIn counts as yes at this level, while an explicit false turns sharing
  // off.
  const shared = { serviceLevel: 'FOUR_HOUR', batchOptIn: undefined, dimensions: SIZE } as const;
  expect(estimate({ ...shared, codEnabled: true, codAmountVnd: '250 000' })).toEqual({
    ...plain,
    serviceLevel: 'FOUR_HOUR',
    allowBatch: true,
    dimensions: { lengthCm: 30, widthCm: 20.5, heightCm: 10 },
    cod: { mode: 'DRIVER_ADVANCE', amountVnd: 250_000 },
  });
  // Without sharing, a width of 0 does not stop the quote.
  expect(estimate({ ...shared, batchOptIn: false, dimensions: { ...SIZE, widthCm: '0' } })).toMatchObject({
    allowBatch: false,
  });
});

test('a booking names both contacts and the parcel', () => {
  const request: DeliveryEstimateRequest = {
    serviceLevel: 'INSTANT',
    pickup: PLACE,
    dropoff: PLACE,
    weightKg: 1.5,
    feePayer: 'SENDER',
    allowBatch: false,
  };
  const create = (draft: Partial<DeliveryDraft>) => deliveryCreateInput(aDraft(draft), request);

  expect(create({})).toEqual({
    ok: true,
    value: {
      ...request,
      sender: { name: 'Mai', phone: '0912345678' },
      recipient: { name: 'Hùng', phone: '+84987654321' },
      description: 'Sách',
      note: '',
    },
  });
  // The name is one letter over the limit. The number is as long as the accepted 0912345678, so
  // length alone does not make a phone number valid.
  const wrong = { name: 'a'.repeat(101), phone: '0212345678' };
  expect(
    create({ sender: wrong, recipient: { name: ' ', phone: '098765432' }, description: 'S', note: 'a'.repeat(201) }),
  ).toEqual({
    ok: false,
    fieldErrors: {
      senderName: 'Nhập tên người gửi, tối đa 100 ký tự.',
      senderPhone: 'Nhập số điện thoại hợp lệ của người gửi.',
      recipientName: 'Nhập tên người nhận, tối đa 100 ký tự.',
      recipientPhone: 'Nhập số điện thoại hợp lệ của người nhận.',
      description: 'Mô tả hàng cần từ 2 đến 200 ký tự.',
      note: 'Ghi chú giao hàng tối đa 200 ký tự.',
    },
  });
});
