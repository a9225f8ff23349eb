/*
 * Tests how server answers become challenges with times of the phone's clock, and how long the
 * outcome of a text message is polled. Fixed times and fake timers make the results exact.
 */
import { challengeFromAnswer, confirmedChallenge, isStillActive } from './registrationChallenge';
import { waitForGatewayOutcome } from './waitForGatewayOutcome';

/**
 * The phone's time. The server's clock is set 5,000 s behind it, far more than the 300 s a code
 * may last, so comparing `expiresAt` with the phone's clock directly would fail the tests.
 */
const NOW = 1_800_000_000_000;

/** Times as the server sends them, by its own clock. */
const validFor = (ms: number) => ({
  serverTime: new Date(NOW - 5_000_000).toISOString(),
  expiresAt: new Date(NOW - 5_000_000 + ms).toISOString(),
});
const status = (name: 'ACTIVE' | 'EXPIRED' | 'UNAVAILABLE', ms = 0) => ({ status: name, ...validFor(ms) });

// The refused numbers lie just past the limits: 901 s against 900, 300,001 ms against 300,000, and
// 2,049 characters against 2,048.
test.each([
  [{}, true],
  [{ retryAfterSec: 901 }, false],
  [{ retryAfterSec: undefined }, false],
  [validFor(300_001), false],
  [validFor(0), false],
  [{ expiresAt: 'soon' }, false],
  [{ challenge: 'x'.repeat(2_049) }, false],
  [{ challenge: '' }, false],
])('a code that the server announces with %j is usable: %s', (change, usable) => {
  const answer = { challenge: 'c1', retryAfterSec: 60, ...validFor(300_000), ...change };
  const read = () => challengeFromAnswer(answer, NOW);
  if (usable) expect(read()).toMatchObject({ token: 'c1', expiresAt: NOW + 300_000, retryAt: NOW + 60_000 });
  else expect(read).toThrow();
});

// Null in the second column means that `confirmedChallenge` throws, in the third that
// `isStillActive` does. An active code with 0 ms left differs: the first ends it now, the second
// refuses the contradiction.
test.each([
  // answer                    ends after   still good
  [status('ACTIVE', 200_000), 200_000, true],
  [status('ACTIVE', 40_000), 40_000, true],
  [status('ACTIVE', 0), 0, null],
  [status('EXPIRED', 200_000), 0, false],
  [status('UNAVAILABLE'), 0, false],
  [status('ACTIVE', 300_001), null, null],
  [{ ...status('ACTIVE', 1_000), status: 'LATER' as 'ACTIVE' }, null, null],
])('a code that the phone takes to be valid for 100 s, after the answer %j', (answer, endsAfterMs, good) => {
  // The phone's 100 s must give way to the server's answer, whether that is longer (200 s) or
  // shorter (40 s).
  const known = { token: 'c1', expiresAt: NOW + 100_000, retryAt: NOW, isUnconfirmed: true };
  if (endsAfterMs === null) expect(() => confirmedChallenge(known, answer, NOW)).toThrow();
  else
    expect(confirmedChallenge(known, answer, NOW)).toMatchObject({
      expiresAt: NOW + endsAfterMs,
      isUnconfirmed: false,
    });
  if (good === null) expect(() => isStillActive(answer)).toThrow();
  else expect(isStillActive(answer)).toBe(good);
});

test('the outcome of a text message is asked for until it is known, also after failures, but not once the code has expired', async () => {
  jest.useFakeTimers();
  // A null answer stands for a failed request.
  const outcomeOf = async (...answers: (object | null)[]) => {
    const ask = jest.fn();
    for (const answer of answers) {
      if (answer) ask.mockResolvedValueOnce(answer);
      else ask.mockRejectedValueOnce(new Error('lost'));
    }
    // Not awaited yet, because the fake clock has to advance before the polling can end.
    const outcome = waitForGatewayOutcome(ask, new AbortController().signal);
    await jest.advanceTimersByTimeAsync(answers.length * 10_000);
    // The exact count proves that polling went on until the last answer and stopped there.
    expect(ask).toHaveBeenCalledTimes(answers.length);
    return outcome;
  };
  expect(await outcomeOf(status('ACTIVE', 9_000), null, { ...status('ACTIVE'), gatewayOutcome: 'failed' })).toBe(
    'failed',
  );
  expect(await outcomeOf(status('ACTIVE', 9_000), status('EXPIRED'))).toBeUndefined();
  jest.useRealTimers();
});
