import { expect, test } from '@jest/globals';
import { contractHistory, isVatIncluded, journeyRows, paymentRows } from './contractRows';
import { invoiceInputErrors, normalizeInvoiceInput, readTaxCode } from './invoiceInput';
import { readContract } from './readContract';

const invoice = {
  taxCode: '0312345678',
  companyName: 'Công ty An Bình',
  companyAddress: '12 Nguyễn Trãi, Quận 1',
  email: 'ketoan@anbinh.vn',
};

test.each([
  ['taxCode', '0312345678-001', '0312345678001'],
  ['taxCode', '0312345678 001', null],
  ['taxCode', '031234567890', null],
  ['companyName', '   ', null],
  ['companyName', ` ${'ă'.repeat(255)} `, 'ă'.repeat(255)],
  ['companyName', 'ă'.repeat(256), null],
  ['email', ' KeToan@AnBinh.VN ', 'ketoan@anbinh.vn'],
  ['email', 'ketoan@anbinh', null],
  ['email', 'ke toan@anbinh.vn', null],
  ['email', 'ketoan@an@binh.vn', null],
] as const)('%s "%s" is sent as %s', (field, typed, sent) => {
  const input = { ...invoice, [field]: typed };
  expect(Object.keys(invoiceInputErrors(input))).toEqual(sent === null ? [field] : []);
  if (sent !== null) expect(normalizeInvoiceInput(input)[field]).toBe(sent);
});

test('a tax code is read in full, with any kind of dash', () => {
  for (const dash of ['-', '–', '\u2011']) expect(readTaxCode(` 0312.345.678 ${dash} 001 `)).toBe('0312345678-001');
  const tooLong = readTaxCode('0312345678-0019'); // cut off, it would be the code of another branch
  expect(invoiceInputErrors({ ...invoice, taxCode: tooLong })).toHaveProperty('taxCode');
});

const contract = readContract({
  schema: 'kivra.ride-contract.v5',
  status: 'CANCELLED',
  passenger: { name: 'Minh Anh', identityNumber: '079090001234', address: 'Quận 1', passengerCount: 1 },
  itinerary: { intermediateDestinationAddress: '  ', dropoffAddress: 'Sân bay', distanceKm: 7 },
  payment: { method: 'LATER', fareAmount: '52000', discountAmount: 0, priceSummary: { routeFareAmountVnd: 52_000 } },
});

/** The rows of a section as the page shows them, by label. */
const shown = (rows: ReturnType<typeof journeyRows>) =>
  Object.fromEntries(rows.map(([label, value]) => [label, value]));

test('the identity of the customer is shown to themselves only, and in old contracts only', () => {
  expect(shown(journeyRows(contract, 'rider'))).toMatchObject({ 'CCCD người thuê vận tải': '079090001234' });
  const hidden = [
    journeyRows(contract, 'driver'),
    journeyRows({ ...contract, schema: 'kivra.ride-contract.v6' }, 'rider'),
  ];
  for (const rows of hidden) expect(JSON.stringify(rows)).not.toMatch(/079090001234|thuê vận tải","Quận 1/);
});

const three = [{ fullName: 'An', birthYear: 1990 }, { fullName: '' }, { fullName: 'Bình' }];

test.each([
  [{ passengerCount: 1 }, [], '1', 'Minh Anh'],
  [{ passengerCount: 2 }, [], '2', ''],
  [{ passengerCount: null }, three, '3', 'An (1990), Bình'],
])('travellers %j with the list %j', (passenger, passengerList, count, names) => {
  const rows = journeyRows({ ...contract, passenger: { name: 'Minh Anh', ...passenger }, passengerList }, 'rider');
  expect(shown(rows)).toMatchObject({ 'Số hành khách': count, 'Danh sách hành khách': names });
});

test('the journey names the stops that there are', () => {
  expect(shown(journeyRows(contract, 'rider'))).toMatchObject({ 'Điểm đến': 'Sân bay', 'Quãng đường': '7.0 km' });
  const at = (address: string) => ({ address, lat: 10, lng: 106 });
  const change = (changeNumber: number, from: string) => ({
    changeNumber,
    changedAt: '2026-01-31T01:30:00.000Z',
    previous: at(from),
    next: at('Sân bay'),
  });
  const changed = {
    ...contract,
    itinerary: { ...contract.itinerary, dropoffChangeHistory: [change(1, 'Chợ'), change(2, 'Bưu điện')] },
    payment: { dropoffChangeCount: 2 },
  };
  expect(shown(journeyRows(changed, 'rider'))).toMatchObject({
    'Số lần đổi điểm đến': '2',
    'Điểm đến cũ 2': 'Bưu điện',
    'Điểm đến mới': 'Sân bay',
  });
});

test('the price is shown as far as it is known', () => {
  const plain = shown(paymentRows(contract));
  expect(plain).toMatchObject({ 'Phương thức thanh toán': 'LATER', 'Tổng thanh toán': '' });
  expect(plain['Cước chuyến']).toMatch(/^52.000/);
  expect(plain).not.toHaveProperty('Giảm giá');

  const discounted = paymentRows({ ...contract, payment: { ...contract.payment, discountAmount: 5_000 } });
  expect(discounted.map(([label]) => label).slice(0, 3)).toEqual(['Giá cước ban đầu', 'Giảm giá', 'Cước sau ưu đãi']);
  expect(shown(discounted)).toMatchObject({ 'Giá cước ban đầu': '—' });
});

test.each([
  [{ includedVatAmount: 0 }, false],
  [{}, true], // the ride has the amount
  [{ includedVatAmount: 0, includedVatPercent: 8 }, true],
])('with %j the price includes VAT: %s', (payment, included) => {
  expect(isVatIncluded({ payment }, 4_000)).toBe(included);
});

test('an empty answer is refused, and a cancellation without a reason ends with a full stop', () => {
  for (const answer of ['', null, {}]) expect(() => readContract(answer)).toThrow();
  expect(contractHistory(contract)).toEqual(['Hợp đồng đã chấm dứt.']);
});
