import { expect, jest, test } from '@jest/globals';
import { testDevice } from '@/platform/testDevice';
import { restoreLastRun } from './startupTasks';

const mockLoadScreens = jest.fn(async () => {});
jest.mock('../navigation/stacks', () => ({ stackOf: () => ({ preload: mockLoadScreens }) }));

test('the first screens are loaded while the session is still being read', () => {
  testDevice.set('secureStorageReads', 'hang');
  void restoreLastRun();
  expect(mockLoadScreens).toHaveBeenCalled();
});
