import { expect, jest, test } from '@jest/globals';
import { render, screen } from '@testing-library/react-native';
import { aPriceSummary } from '@/rides/record/testRides';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { VoucherCard } from '../vouchers/VoucherCard';
import { BookingVehicleRow } from './BookingVehicleRow';

const nothing = jest.fn();

test('for screen readers, the price before the vouchers is labelled as such', async () => {
  const vehicle = { key: 'BIKE', label: 'Xe máy', seats: 1, category: 'bike', iconUrl: null } as VehicleCatalogItem;
  await render(
    <BookingVehicleRow
      selected
      vehicle={vehicle}
      estimate={{ durationMin: 4, priceSummary: aPriceSummary() } as RideEstimate}
      discount={{ discountVnd: 10_000, summary: aPriceSummary({ customerPaysTotalVnd: 42_000 }) }}
      disabled={false}
      isPricing={false}
      driverCount={2}
      onChoose={nothing}
      onExplainPrice={nothing}
    />,
  );
  expect(screen.getByLabelText(/^Giá trước ưu đãi 52\.000/)).toHaveTextContent(/^52\.000/);
  expect(screen.getByText(/^42\.000/)).toBeTruthy();
});

test.each([
  ['PERCENT', 20, /^CHAO, Giảm 20%$/],
  ['FIXED', 15_000, /^CHAO, Giảm 15\.000\s₫$/],
] as const)('a screen reader says what a code takes off: %s', async (discountType, discountValue, name) => {
  const voucher = { id: 'v', code: 'CHAO', discountType, discountValue };
  await render(<VoucherCard voucher={voucher} onPress={nothing} onShowConditions={nothing} />);
  expect(screen.getByRole('button', { name })).toBeTruthy();
});
