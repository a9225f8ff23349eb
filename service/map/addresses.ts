// Addresses as people write them: house number, street, ward, district, city.
import { distanceMeters, type LatLng } from '../../src/core/geo/geoMath.ts';
import { houseNumberNear } from './houseNumbers.ts';
import { readLine } from './lines.ts';
import { nearestSpot } from './network.ts';
import { knownPlaces } from './places.ts';

/** A point farther than this from every street has no address. */
const REACH_M = 1_500;
/**
 * Much shorter than the reach of a street, so that streets around the airport keep their own
 * addresses.
 */
const TERMINAL_REACH_M = 250;

/** The middle of each ward; every point belongs to the nearest one. */
const wards = (
  [
    ['Phường Bến Nghé, Quận 1', '10.77900,106.70300'],
    ['Phường Bến Thành, Quận 1', '10.77350,106.69550'],
    ['Phường Phạm Ngũ Lão, Quận 1', '10.76800,106.69200'],
    ['Phường Nguyễn Thái Bình, Quận 1', '10.76900,106.70050'],
    ['Phường Cầu Ông Lãnh, Quận 1', '10.76550,106.69650'],
    ['Phường Nguyễn Cư Trinh, Quận 1', '10.76450,106.68650'],
    ['Phường Đa Kao, Quận 1', '10.78800,106.69900'],
    ['Phường Tân Định, Quận 1', '10.79100,106.69050'],
    ['Phường Võ Thị Sáu, Quận 3', '10.78300,106.69050'],
    ['Phường 5, Quận 3', '10.77350,106.68500'],
    ['Phường 9, Quận 3', '10.78200,106.68000'],
    ['Phường 13, Quận 4', '10.76250,106.70900'],
    ['Phường 2, Quận 4', '10.75900,106.69800'],
    ['Phường 2, Quận 5', '10.75700,106.67900'],
    ['Phường 11, Quận 5', '10.75400,106.66200'],
    ['Phường 6, Quận 6', '10.74700,106.63500'],
    ['Phường Tân Phong, Quận 7', '10.73100,106.70500'],
    ['Phường 5, Quận 8', '10.73900,106.66000'],
    ['Phường 12, Quận 10', '10.77300,106.66700'],
    ['Phường 8, Quận 11', '10.76300,106.64800'],
    ['Phường 22, Quận Bình Thạnh', '10.79250,106.71900'],
    ['Phường 19, Quận Bình Thạnh', '10.79100,106.71000'],
    ['Phường 25, Quận Bình Thạnh', '10.80500,106.71500'],
    ['Phường 1, Quận Bình Thạnh', '10.79950,106.69800'],
    ['Phường 7, Quận Phú Nhuận', '10.79850,106.68500'],
    ['Phường 8, Quận Phú Nhuận', '10.79600,106.67500'],
    ['Phường 2, Quận Tân Bình', '10.80900,106.66500'],
    ['Phường 4, Quận Tân Bình', '10.80200,106.65500'],
    ['Phường 11, Quận Tân Bình', '10.78800,106.65200'],
    ['Phường 10, Quận Gò Vấp', '10.83500,106.67000'],
    ['Phường Thủ Thiêm, Thành phố Thủ Đức', '10.77500,106.72500'],
    ['Phường Thảo Điền, Thành phố Thủ Đức', '10.80500,106.73800'],
    ['Phường Linh Tây, Thành phố Thủ Đức', '10.85200,106.75800'],
  ] as const
).map(([name, at]) => ({ name, at: readLine(at)[0] }));

/**
 * The last two characters of these ids become the name of the terminal. At least one place must
 * match, because `nearest` cannot work on an empty list.
 */
const terminals = knownPlaces.filter(({ id }) => id.startsWith('san-bay-'));

export const addressAt = (street: string, at: LatLng): string => `${street}, ${areaOf(at)}`;

/** The address of the nearest house. At the airport, where no houses stand, that of the terminal. */
export function addressNear(point: LatLng): string | null {
  // Terminals come before streets; otherwise a point at the airport would get a house number on
  // the nearest street.
  const terminal = nearest(terminals, point);
  if (distanceMeters(terminal.at, point) <= TERMINAL_REACH_M) {
    // An id ending in t1 gives T1. The ward is that of the terminal, not of the point, so the
    // whole terminal shares one address.
    return addressAt(`Nhà ga ${terminal.id.slice(-2).toUpperCase()}, Sân bay Tân Sơn Nhất`, terminal.at);
  }
  const { stretch, at, distanceM } = nearestSpot(point);
  // A point at exactly 1,500 m still gets an address.
  if (distanceM > REACH_M) return null;
  // The house number follows the point, while the ward is looked up for the spot on the street.
  return addressAt(`${houseNumberNear(stretch.street, point)} ${stretch.street.name}`, at);
}

/**
 * Has no limit of distance: a point far outside the city still gets the nearest ward and the
 * city's name, so callers must check the reach first.
 */
const areaOf = (at: LatLng) => `${nearest(wards, at).name}, Thành phố Hồ Chí Minh`;

/**
 * On a tie the earlier place wins. An empty list throws, as reduce has no starting value.
 */
const nearest = <Place extends { at: LatLng }>(places: Place[], point: LatLng): Place =>
  places.reduce((best, place) => (distanceMeters(place.at, point) < distanceMeters(best.at, point) ? place : best));
