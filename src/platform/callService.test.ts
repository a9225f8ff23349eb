/*
 * Plays the phone's part: a fake registry keeps the task, and the test runs it as often as it
 * likes. Runs begun during the call must wait for `stopCallService`, and a later one must end at
 * once.
 */
import { expect, jest, test } from '@jest/globals';

type Task = () => () => Promise<void>;

jest.mock('expo', () => ({ requireOptionalNativeModule: () => null }));
jest.mock('react-native', () => {
  const tasks = new Map<string, Task>();
  const AppRegistry = { registerHeadlessTask: (name: string, task: Task) => void tasks.set(name, task) };
  return { tasks, AppRegistry };
});

import { startCallService, stopCallService } from './callService.ts';

const { tasks } = jest.requireMock<{ tasks: Map<string, Task> }>('react-native');

test("the phone's service ends with the call, even if the phone was slow to start it", async () => {
  const ended = jest.fn();
  const phoneStartsService = () => tasks.get('RunningCall')?.()().then(ended);
  startCallService();
  startCallService(); // Called again for each record of the call.
  phoneStartsService();
  phoneStartsService();
  // Had a task already ended, `ended` would have been called by now.
  await Promise.resolve();
  expect(ended).not.toHaveBeenCalled();
  stopCallService();
  await phoneStartsService();
  // The two waiting runs and the late one.
  expect(ended).toHaveBeenCalledTimes(3);
});
