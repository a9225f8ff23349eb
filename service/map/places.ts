// Well-known places: people search for them by name instead of address.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { readLine } from './lines.ts';

/**
 * The rows below are checked against these words, so a new kind must be added here before a row
 * can use it.
 */
type PlaceKind = 'sight' | 'shop' | 'health' | 'school' | 'transport' | 'park';

/**
 * One row of the table below in readable form, with its coordinates turned from text into a point.
 */
interface KnownPlace {
  /**
   * Must stay unique and stable: client.test.ts asks for the market as 'place.cho-ben-thanh', so a
   * renamed id is no longer found under the old one.
   */
  id: string;
  /**
   * Shown to people as written, with all its marks: the labels expected in client.test.ts begin
   * with exactly this text.
   */
  name: string;
  kind: PlaceKind;
  /**
   * Hồ Con Rùa has the same coordinates in the roundabouts of directions.ts. They are written out
   * separately, so moving the place here does not move the roundabout.
   */
  at: LatLng;
  /** Other words by which people search for it. */
  aliases: string;
}

/**
 * Each row is id, name, kind, "latitude,longitude" and aliases, and `map` relies on that order.
 * `as const` keeps the rows as tuples with literal values; without it `kind` would be a plain
 * string and not fit its type. `readLine` gives a list even for a single point, hence the `[0]`:
 * '10.77250,106.69800' becomes lat 10.7725 and lng 106.698. Five decimals place a point to about a
 * metre. A place without other words has an empty text, so `aliases` is a string in each row.
 */
export const knownPlaces: KnownPlace[] = (
  [
    ['cho-ben-thanh', 'Chợ Bến Thành', 'shop', '10.77250,106.69800', 'Ben Thanh Market'],
    ['nha-hat-thanh-pho', 'Nhà hát Thành phố', 'sight', '10.77672,106.70330', 'Nhà hát lớn Opera House'],
    ['nha-tho-duc-ba', 'Nhà thờ Đức Bà', 'sight', '10.77985,106.69905', 'Notre Dame'],
    ['buu-dien-trung-tam', 'Bưu điện Trung tâm Sài Gòn', 'sight', '10.78000,106.70010', 'Bưu điện Thành phố'],
    ['dinh-doc-lap', 'Dinh Độc Lập', 'sight', '10.77700,106.69530', 'Dinh Thống Nhất'],
    ['uy-ban-nhan-dan', 'Ủy ban nhân dân Thành phố', 'sight', '10.77665,106.70085', 'Tòa thị chính UBND'],
    ['bitexco', 'Tòa tháp Bitexco', 'sight', '10.77165,106.70440', 'Saigon Skydeck'],
    ['pho-di-bo-nguyen-hue', 'Phố đi bộ Nguyễn Huệ', 'sight', '10.77405,106.70375', ''],
    ['pho-di-bo-bui-vien', 'Phố đi bộ Bùi Viện', 'sight', '10.76735,106.69335', 'Phố Tây'],
    ['bao-tang-chung-tich', 'Bảo tàng Chứng tích Chiến tranh', 'sight', '10.77930,106.69205', ''],
    ['bao-tang-my-thuat', 'Bảo tàng Mỹ thuật', 'sight', '10.76975,106.69920', ''],
    ['ho-con-rua', 'Hồ Con Rùa', 'sight', '10.78267,106.69582', 'Công trường Quốc tế'],
    ['thao-cam-vien', 'Thảo Cầm Viên Sài Gòn', 'park', '10.78760,106.70640', 'Sở thú'],
    ['cong-vien-tao-dan', 'Công viên Tao Đàn', 'park', '10.77460,106.69270', ''],
    ['cong-vien-le-van-tam', 'Công viên Lê Văn Tám', 'park', '10.78730,106.69510', ''],
    ['cong-vien-23-9', 'Công viên 23 Tháng 9', 'park', '10.76985,106.69290', 'Công viên 23/9'],
    ['vincom-dong-khoi', 'Vincom Center Đồng Khởi', 'shop', '10.77830,106.70190', ''],
    ['saigon-centre', 'Saigon Centre', 'shop', '10.77335,106.70105', 'Takashimaya'],
    ['diamond-plaza', 'Diamond Plaza', 'shop', '10.78115,106.69850', ''],
    ['cho-tan-dinh', 'Chợ Tân Định', 'shop', '10.78935,106.69010', ''],
    ['nha-tho-tan-dinh', 'Nhà thờ Tân Định', 'sight', '10.78830,106.69060', 'Nhà thờ màu hồng'],
    ['landmark-81', 'Landmark 81', 'shop', '10.79500,106.72190', 'Vinhomes Central Park'],
    ['ben-bach-dang', 'Bến tàu Bạch Đằng', 'transport', '10.77420,106.70685', 'Waterbus'],
    ['ben-nha-rong', 'Bến Nhà Rồng', 'sight', '10.76820,106.70690', 'Bảo tàng Hồ Chí Minh'],
    ['ga-sai-gon', 'Ga Sài Gòn', 'transport', '10.78230,106.67800', 'Ga Hòa Hưng tàu hỏa'],
    ['ga-ben-thanh', 'Ga Metro Bến Thành', 'transport', '10.77150,106.69930', 'Metro số 1'],
    ['benh-vien-tu-du', 'Bệnh viện Từ Dũ', 'health', '10.76880,106.68590', ''],
    ['benh-vien-nhi-dong-2', 'Bệnh viện Nhi Đồng 2', 'health', '10.78140,106.70260', 'Bệnh viện Grall'],
    ['benh-vien-binh-dan', 'Bệnh viện Bình Dân', 'health', '10.77460,106.68170', ''],
    ['dai-hoc-nhan-van', 'Đại học Khoa học Xã hội và Nhân văn', 'school', '10.78560,106.70270', 'USSH'],
    ['nha-van-hoa-thanh-nien', 'Nhà Văn hóa Thanh niên', 'school', '10.78215,106.69790', ''],
    ['san-bay-t1', 'Sân bay Tân Sơn Nhất – Ga quốc nội T1', 'transport', '10.81397,106.66248', 'TSN SGN Terminal 1'],
    ['san-bay-t2', 'Sân bay Tân Sơn Nhất – Ga quốc tế T2', 'transport', '10.81590,106.66396', 'TSN SGN Terminal 2'],
    ['san-bay-t3', 'Sân bay Tân Sơn Nhất – Ga quốc nội T3', 'transport', '10.81147,106.65375', 'TSN SGN Terminal 3'],
  ] as const
).map(([id, name, kind, at, aliases]) => ({ id, name, kind, at: readLine(at)[0], aliases }));
