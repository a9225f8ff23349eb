import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { type ReceivedRequest, scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { DriverEarningsScreen } from './DriverEarningsScreen';

const EARNINGS = 'GET /drivers/me/earnings';
const WEEK = ['03', '04', '05', '06', '07', '08', '09'].map((day) => ({ date: `2031-03-${day}` }));

/** Each day has two pages. The amount of an entry tells its day and page. */
const earnings = ({ query: { date = '2031-03-04', page } }: Pick<ReceivedRequest, 'query'>) => ({
  data: {
    from: '2031-03-03',
    today: '2031-03-04',
    date,
    page,
    totalPages: 2,
    todayVnd: 75_000,
    weekVnd: null,
    days: WEEK,
    entries: [
      {
        id: '1',
        kind: 'RIDE',
        occurredAt: '2031-03-04T16:05:00Z',
        amountVnd: Number(`${page}${String(date).slice(-2)}`),
      },
    ],
  },
});

const signIn = (id: string) => useAuthStore.setState({ token: id, role: 'driver', profile: { id } as UserProfile });

beforeEach(() => {
  jest.useFakeTimers({ now: Date.parse('2031-03-04T12:00:00+07:00') });
  testDevice.reset();
  signIn('d1');
});
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(500);
});

async function openEarnings(script: Parameters<typeof scriptServer>[0][string] = earnings) {
  const server = scriptServer({ [EARNINGS]: script });
  await openScreen('DriverEarnings', DriverEarningsScreen);
  await later(100);
  return { server, asked: () => server.requests.map(({ query }) => [query.date, query.page]) };
}
const shownEntry = () => screen.queryByText(/^[+−]/)?.props.children ?? null;

test('a first page that was just read is shown at once, other pages are requested', async () => {
  const { asked } = await openEarnings();
  expect(shownEntry()).toMatch(/^\+104/);
  await press('T2 03/03');
  await press('T3 04/03');
  expect(asked()).toEqual([
    [undefined, 1],
    ['2031-03-03', 1],
  ]);
  await press('Tiếp');
  expect([shownEntry(), screen.getByText('2/2')]).toEqual([expect.stringMatching(/^\+204/), expect.anything()]);
  await press('Trước');
  await press('Tiếp');
  expect(asked().slice(2)).toEqual([
    ['2031-03-04', 2],
    ['2031-03-04', 2],
  ]);
});

test('a driver who leaves the app while a day is being read comes back to today', async () => {
  const { server, asked } = await openEarnings();
  await later(30_000);
  server.answer(EARNINGS, (request) => ({ ...earnings(request), afterMs: 2_000 }));
  await press('T2 03/03');
  await press('T2 03/03');
  expect(shownEntry()).toBeNull(); // The entries of the former day must not stand below the chosen one.
  await appIs('background');
  await later(5_000);
  await appIs('active');
  await later(3_000);
  expect(shownEntry()).toMatch(/^\+104/);
  expect(asked()).toEqual([
    [undefined, 1],
    ['2031-03-03', 1],
    [undefined, 1],
  ]);
});

test.each([
  ['today', '2031-03-04', WEEK, undefined],
  ['another day', '2031-03-03', WEEK, '2031-03-03'],
  ['another day of a week that is over', '2031-03-03', WEEK.slice(0, 2), undefined],
])('at midnight the sums change to those of the new day if the driver looks at %s', async (_name, date, days, next) => {
  const { server, asked } = await openEarnings((request) => ({ data: { ...earnings(request).data, days } }));
  await press(date === '2031-03-04' ? 'T3 04/03' : 'T2 03/03');
  await later(11 * 3_600_000);
  const before = asked().length;
  server.answer(EARNINGS, ({ query }) => {
    const { data } = earnings({ query: { ...query, date: query.date ?? '2031-03-05' } });
    return { data: { ...data, today: '2031-03-05', todayVnd: 0 } };
  });
  await later(3_600_000 + 5_000);
  expect(asked().slice(before)).toEqual([[next, 1]]);
  expect(screen.queryByText(/75\.000/)).toBeNull();
  expect(shownEntry()).toMatch(next ? /^\+103/ : /^\+105/);
});

test.each([
  ['an empty answer', { data: '' }],
  ['a refusal', { status: 400 }],
])('%s is not shown as a day without earnings', async (_case, answer) => {
  const { server } = await openEarnings(answer);
  expect(shownAlert()?.message).toBe('Không tải được thu nhập.');
  expect(screen.queryByText('Chưa có thu nhập được hiển thị')).toBeNull();
  await act(async () => pressAlert());
  server.answer(EARNINGS, earnings);
  await press('Thử lại');
  expect(shownEntry()).toMatch(/^\+104/);
});

test('an invalid day is left out, and the other days keep their names', async () => {
  const { data } = earnings({ query: { page: 1 } });
  await openEarnings({ data: { ...data, days: [WEEK[0], {}, null, { date: 'mai' }, ...WEEK.slice(2)] } });
  const days = screen.getAllByRole('button', { name: /03$/ }).map((day) => day.props.accessibilityLabel);
  expect(days).toEqual(['T2 03/03', 'T4 05/03', 'T5 06/03', 'T6 07/03', 'T7 08/03', 'CN 09/03']);
});

test('deductions are negative, unknown amounts a dash, and times are those of Vietnam', async () => {
  const amounts = [-12_000, 0, null];
  const { data } = earnings({ query: { page: 1 } });
  const entries = amounts.map((amountVnd, id) => ({ id, kind: id ? 'NEW' : 'CANCEL_PENALTY', amountVnd }));
  await openEarnings({ data: { ...data, entries: entries.map((entry) => ({ ...data.entries[0], ...entry })) } });
  expect(screen.getAllByText(/^[+−—]/).map(({ props }) => props.children)).toEqual([
    '—', // the sum of the week
    expect.stringMatching(/^−12\.000/),
    expect.stringMatching(/^\+0/),
    '—',
  ]);
  expect([screen.getByText('Phạt huỷ chuyến'), ...screen.getAllByText('23:05')]).toHaveLength(4);
});

test('the next driver on the phone does not see the earnings of the former one', async () => {
  const { server } = await openEarnings();
  server.answer(EARNINGS, 'silent');
  await act(async () => signIn('d2'));
  await later(100);
  expect([shownEntry(), screen.queryByText(/75\.000/)]).toEqual([null, null]);
});
