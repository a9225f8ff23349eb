/*
 * Checks, vehicle by vehicle, which drawing and which mascot are chosen from the key, the category
 * and the number of seats.
 */
import { expect, test } from '@jest/globals';
import {
  type PicturedVehicle,
  RIDER_BIKE_ART,
  RIDER_CAR_ART,
  riderBookingArtwork,
  riderQuoteMascot,
} from './vehiclePictures';

/**
 * These pictures are not exported, so the test requires the same assets and compares the results.
 */
const SCOOTER = require('../../../assets/vehicles/booking-bike-scooter.png');
const LARGE_CAR = require('../../../assets/vehicles/booking-car-6.png');
const BIKE_MASCOT = require('../../../assets/home/bike.webp');
const CAR_MASCOT = require('../../../assets/home/car.webp');

// `CAR_GAS_6` gets the large car from the number in its key, while a `_PLUS` car keeps the
// ordinary one even with 7 seats. The boat has no fallback icon here, so both results are
// undefined.
test.each<[PicturedVehicle, unknown, unknown]>([
  [{ key: 'BIKE_PLUS', category: 'bike' }, SCOOTER, BIKE_MASCOT],
  [{ key: 'BIKE_PREMIUM', category: 'bike' }, RIDER_BIKE_ART, BIKE_MASCOT],
  [{ key: 'MOPED', category: 'bike' }, RIDER_BIKE_ART, BIKE_MASCOT],
  [{ key: 'CAR_GAS_6' }, LARGE_CAR, CAR_MASCOT],
  [{ key: 'CAR_GAS_4', seats: 7 }, LARGE_CAR, CAR_MASCOT], // the number of seats counts more than the key
  [{ key: 'CAR_ELECTRIC_PLUS', seats: 7 }, RIDER_CAR_ART, CAR_MASCOT],
  [{ key: 'LIMOUSINE', category: 'car' }, RIDER_CAR_ART, CAR_MASCOT],
  [{ key: 'BOAT', category: 'boat', seats: 12 }, undefined, undefined],
])('%j has its picture', (vehicle, artwork, mascot) => {
  expect([riderBookingArtwork(vehicle), riderQuoteMascot(vehicle)]).toEqual([artwork, mascot]);
});
