/*
 * Checks that a written brand is found within its kind of vehicle, and that its models come in the
 * right order.
 */
import { expect, test } from '@jest/globals';
import { registrationVehicleBrand, registrationVehicleModelOptions } from './vehicleBrandOptions';

test.each([
  ['car', ' mercedes benz ', 'Mercedes-Benz'],
  ['car', 'MERC', 'Mercedes-Benz'],
  ['bike', 'Mercedes', undefined],
  ['car', 'skoda', 'Škoda'],
  ['bike', 'DatBike', 'Dat Bike'],
  ['bike', 'piaggio vespa', 'Vespa'],
  ['bike', 'Piaggio', 'Piaggio'],
  ['car', '', undefined],
] as const)('a %s written "%s" is %s', (category, written, brand) => {
  expect(registrationVehicleBrand(category, written)?.brand).toBe(brand);
});

// Honda has 29 current and 13 older motorbikes, 42 together, so 'Wave' follows 'Gold Wing', the
// last current one. Chevrolet has only older models, and an unknown brand gives an empty list.
test('models are those of the kind of vehicle, the current ones first', () => {
  const motorbikes = registrationVehicleModelOptions('bike', 'honda').map(({ value }) => value);
  expect(motorbikes).toHaveLength(42);
  expect(motorbikes.indexOf('Wave')).toBeGreaterThan(motorbikes.indexOf('Gold Wing'));
  expect(registrationVehicleModelOptions('car', 'Honda')).toHaveLength(8);
  expect(registrationVehicleModelOptions('car', 'Chevrolet')).toHaveLength(10);
  expect(registrationVehicleModelOptions('car', 'Tự ráp')).toEqual([]);
});
