import { beforeEach, expect, jest, test } from '@jest/globals';
import { render } from '@testing-library/react-native';
import { TextInput } from 'react-native';
import { appIs, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import { useEntryInputFocus } from './useEntryInputFocus';

const focused = jest.fn();

function Entry({ enabled, step }: { enabled: boolean; step: string }) {
  const input = useEntryInputFocus(enabled, step);
  return (
    <TextInput
      ref={(instance) => {
        input.current = instance && Object.assign(instance, { focus: () => focused(step) });
      }}
    />
  );
}

const app = (step: string, enabled = true) => (
  <OnScreen>
    <Entry enabled={enabled} step={step} />
  </OnScreen>
);

beforeEach(() => {
  testDevice.reset();
  focused.mockClear();
});

test('the cursor goes into the input once for each step and each visit', async () => {
  const { rerender } = await render(app('phone'));
  await rerender(app('phone', false));
  await rerender(app('phone'));
  expect(focused.mock.calls).toEqual([['phone']]);

  await rerender(app('otp'));
  expect(focused.mock.calls).toEqual([['phone'], ['otp']]);

  await leaveScreen();
  await returnToScreen();
  expect(focused).toHaveBeenCalledTimes(3);
});

test('if the app is in the background, the cursor goes into the input when the app is back', async () => {
  testDevice.set('appState', 'background');
  await render(app('phone'));
  expect(focused).not.toHaveBeenCalled();
  await appIs('active');
  expect(focused).toHaveBeenCalledTimes(1);
});
