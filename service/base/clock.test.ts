/*
 * Checks that a moved clock runs due tasks in order at their own times, and that an unmoved one
 * follows real time. The clock's state is shared by the module, so it is reset after each test.
 */
import { after, moveClock, now, resetClock } from './clock.ts';

afterEach(resetClock);

test('when the clock is moved, the tasks on the way run in order, each at its own time', () => {
  const start = now();
  const happened: [string, number][] = [];
  const note = (what: string) => happened.push([what, Math.round((now() - start) / 1000)]);

  after(50_000, () => note('search ends'));
  after(10_000, () => {
    note('offer lapses');
    // Scheduled when the clock stands at 10 seconds, so it is due at 20. Had the clock jumped
    // straight to 60, it would be due at 70.
    after(10_000, () => note('next offer lapses'));
  });
  const cancel = after(30_000, () => note('cancelled'));
  after(40 * 86_400_000, () => note('far away'));
  cancel();

  moveClock(60_000);
  expect(happened).toEqual([
    ['offer lapses', 10],
    ['next offer lapses', 20],
    ['search ends', 50],
  ]);
  expect(Math.round((now() - start) / 1000)).toBe(60);
});

test('a clock that is not moved runs in real time', async () => {
  const run = jest.fn();
  after(20, run);
  // Longer than setTimeout can wait; passed on uncapped, such a delay would fire almost at once
  // and make a second call.
  after(40 * 86_400_000, run);
  await new Promise((done) => setTimeout(done, 80));
  expect(run).toHaveBeenCalledTimes(1);
});
