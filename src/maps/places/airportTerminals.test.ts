/*
 * Pins down how text about the airport is read: search text to an ordered list of terminals, a
 * pin's address to its short text, and that text back to a terminal.
 */
import {
  airportPinAddress,
  airportSearchTerminals,
  airportTerminalFromPinAddress,
  TAN_SON_NHAT_TERMINALS,
} from './airportTerminals';

const [t1, t2, t3] = TAN_SON_NHAT_TERMINALS;

// An empty string means that no terminal is offered. Only text before the first comma counts, so
// the district after a comma does no harm, while the same words without one rule the airport out.
// Naming both T1 and T3 singles out neither and keeps the normal order.
test.each([
  ['Tân Sơn Nhất', 'T1 T2 T3'],
  ['san bay', 'T1 T2 T3'],
  ['Sân bay tân', 'T1 T2 T3'],
  ['sân b', ''],
  ['tsn t2', 'T2 T1 T3'],
  ['ga t1', 'T1 T2 T3'],
  ['Nhà ga T 3', 'T3 T1 T2'],
  ['SGN terminal 3', ''],
  ['sân bay quốc tế Tân Sơn Nhất', 'T1 T2 T3'],
  ['ga quốc tế sân bay tân sơn nhất', 'T1 T2 T3'],
  ['tan son nhat t1 t3', 'T1 T2 T3'],
  ['Tân Sơn Nhất, Quận Tân Bình', 'T1 T2 T3'],
  ['tan son nhat quan tan binh', ''],
  ['khách sạn Tân Sơn Nhất', ''],
  ['t4', ''],
])('"%s" offers the terminals "%s"', (text, ids) => {
  expect(
    airportSearchTerminals(text)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(ids);
});

// The address outranks the chosen terminal: T1 with "Ga quốc tế" reads as T2.
test.each([
  [t1, t1.label, t1.label],
  [t1, `${t1.label}: Cổng D2, Tầng 1, Ga T1, Sân bay Tân Sơn Nhất`, `${t1.label} · Cổng D2 · Tầng 1`],
  [t1, 'Cửa 5, Ga quốc tế, Tân Sơn Nhất', `${t2.label} · Cổng 5`],
  [t2, 'Ga quốc nội Sân bay Tân Sơn Nhất, Trường Sơn', t1.label],
  [t2, 'Nhà ga T3, Sân bay Tân Sơn Nhất, Phường 4', t3.label],
  [t1, 'Cà phê T1, Sân bay Tân Sơn Nhất, Phường 2', 'Cà phê T1, Sân bay Tân Sơn Nhất'],
  [t1, ' 12 Lê Lợi ,, Phường Bến Nghé, Quận 1', '12 Lê Lợi, Phường Bến Nghé'],
])('a pin of $id at "%s" reads "%s"', (terminal, address, shown) => {
  expect(airportPinAddress(terminal, address)).toBe(shown);
});

test('the terminal is read back from the address of its pin', () => {
  expect(airportTerminalFromPinAddress(`${t2.label} · Cổng 5`)).toBe(t2);
  expect(airportTerminalFromPinAddress(t3.label)).toBe(t3);
  expect(airportTerminalFromPinAddress('12 Lê Lợi, Quận 1')).toBeUndefined();
});
