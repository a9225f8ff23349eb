import { expect, jest, test } from '@jest/globals';
import { testDevice } from '@/platform/testDevice';
import { restoreLastRun } from './startupTasks';

const mockLoadScreens = jest.fn(async () => {});
jest.mock('../navigation/stacks', () => ({ stackOf: () => ({ preload: mockLoadScreens }) }));

test('a phone loads the first screens while it still reads who is signed in', () => {
  testDevice.set('secureStorageReads', 'hang');
  void restoreLastRun();
  expect(mockLoadScreens).toHaveBeenCalled();
});
