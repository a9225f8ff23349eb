/*
 * Tests the availability checker and the photo upload without a real server. The checker's
 * requests are promises that a test settles by hand, so it decides whether an answer comes before
 * or after another question, a close or a forget. The uploads run against scripted answers and a
 * fake clock.
 */
import { scriptServer } from '@/core/api/scriptedServer';
import { testDevice } from '@/platform/testDevice';
import { type AvailabilityResult, createAvailabilityChecker } from './availabilityChecker';
import { uploadRegistrationImage } from './uploadRegistrationImage';

beforeEach(() => testDevice.reset());

describe('a field that asks the server', () => {
  // Holds one entry for each request that the checker really started, in order, so its length
  // counts requests and `questions[1]` is the second one.
  const questions: {
    answer: (result: AvailabilityResult) => void;
    fail: (error: Error) => void;
    signal: AbortSignal;
  }[] = [];
  const ask = (signal: AbortSignal) =>
    new Promise<AvailabilityResult>((answer, fail) => questions.push({ answer, fail, signal }));
  const FREE = { available: true };
  // The checker awaits once before it calls `ask`, so `questions` is still empty right after
  // `check`. `setImmediate` fires after the waiting promise steps, when the entry is there.
  const nextTurn = () => new Promise(setImmediate);
  beforeEach(() => questions.splice(0));

  test('two presses share one request, and the answer is remembered until the user leaves the app', async () => {
    const checker = createAvailabilityChecker(true, () => {});
    checker.open();
    const answers = [checker.check('an@gmail.com', ask), checker.check('an@gmail.com', ask)];
    await nextTurn();
    questions[0].answer(FREE);
    expect(await Promise.all(answers)).toEqual([FREE, FREE]);
    expect(await checker.check('an@gmail.com', ask)).toEqual(FREE);
    expect(questions).toHaveLength(1);

    checker.forget();
    void checker.check('an@gmail.com', ask);
    await nextTurn();
    expect(questions).toHaveLength(2);
  });

  test('an answer that comes after another question, or after the form has closed, is dropped', async () => {
    const shown: boolean[] = [];
    const checker = createAvailabilityChecker(false, (checking) => shown.push(checking));
    const close = checker.open();
    const first = checker.check('0901000001', ask);
    await nextTurn();
    const second = checker.check('0901000002', ask);
    await nextTurn();
    // The second question has aborted this one, so its answer becomes undefined. Its cleanup
    // compares signals and so leaves the second check running.
    questions[0].answer(FREE);
    expect(await first).toBeUndefined();
    expect(questions[0].signal.aborted).toBe(true);
    expect(shown.at(-1)).toBe(true); // the second one still runs

    close();
    // Closing has aborted this request, so its failure ends as undefined instead of a rejection.
    questions[1].fail(new Error('lost'));
    expect(await second).toBeUndefined();
    expect(await checker.check('0901000002', ask)).toBeUndefined();
    expect(shown.at(-1)).toBe(false);
  });

  test('a failure reaches the form, and the question can be asked again', async () => {
    const checker = createAvailabilityChecker(true, () => {});
    checker.open();
    const check = checker.check('AB12', ask);
    await nextTurn();
    questions[0].fail(new Error('lost'));
    await expect(check).rejects.toThrow('lost');
    // The failed check was neither remembered nor left running, so the same key starts a new
    // request.
    const again = checker.check('AB12', ask);
    await nextTurn();
    questions[1].answer(FREE);
    expect(await again).toEqual(FREE);
  });
});

describe('the photo of a document', () => {
  // Only this group gets fake timers: they would also replace `setImmediate`, and `nextTurn` would
  // never end in the group above.
  beforeEach(() => void jest.useFakeTimers());
  afterEach(() => void jest.useRealTimers());
  const PATH = '/me/rider-identity/uploads';
  const upload = (signal?: AbortSignal) =>
    uploadRegistrationImage(PATH, 'file:///cccd.jpg', 'cccd.jpg', 'image/jpeg', signal);

  test.each([
    ['its address', { data: { url: '/uploads/1.jpg' } }, '/uploads/1.jpg'],
    ['an empty address', { data: { url: '  ' } }, 'Không tải được ảnh. Vui lòng thử lại.'],
    ['a refusal', { status: 413 }, 'Status 413'],
  ])('answered with %s', async (_, answer, outcome) => {
    scriptServer({ [`POST ${PATH}`]: answer });
    await expect(upload().catch((error) => error.message)).resolves.toBe(outcome);
  });

  test('is stopped by its user, before and during the upload', async () => {
    const server = scriptServer({ [`POST ${PATH}`]: 'silent' });
    const stopped = { message: 'Đã dừng tải ảnh.', code: 'ERR_CANCELED' };
    // A signal that is aborted beforehand is refused before anything is sent.
    await expect(upload(AbortSignal.abort())).rejects.toMatchObject(stopped);
    expect(server.requests).toHaveLength(0);

    const stop = new AbortController();
    const running = upload(stop.signal);
    await jest.advanceTimersByTimeAsync(0);
    stop.abort();
    await expect(running).rejects.toMatchObject(stopped);
  });
});
