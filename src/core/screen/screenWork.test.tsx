import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { useNavigation } from '@react-navigation/native';
import { act, renderHook } from '@testing-library/react-native';
import { AxiosError } from 'axios';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { updateActionConnection } from '../network/connectionMonitor';
import { NETWORK_ERROR_MESSAGE } from '../network/networkNoticeStore';
import { usePermissionAction } from '../permissions/permissionAction';
import { useAuthStore } from '../session/authStore';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from './testScreen';
import { useAuthAction } from './useAuthAction';
import { useHardwareBack } from './useHardwareBack';
import { useOperationErrorPopup } from './useOperationErrorPopup';
import { type ScreenActionContext, useScreenAction } from './useScreenAction';
import { useVisit } from './useVisit';

/** A promise that the test resolves or rejects. */
function anAnswer<Value>() {
  let give = (_: Value) => {};
  let fail = (_: unknown) => {};
  const promise = new Promise<Value>((resolve, reject) => {
    give = resolve;
    fail = reject;
  });
  return {
    promise,
    give: (value: Value) => act(async () => give(value)),
    fail: (e: unknown) => act(async () => fail(e)),
  };
}

/** Starts something without waiting for its end. */
async function begin<Value>(start: () => Promise<Value>) {
  let outcome = {} as Promise<Value>;
  await act(async () => {
    outcome = start();
  });
  return { outcome };
}

const lostConnection = () => new AxiosError('Network Error', AxiosError.ERR_NETWORK);

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token-1' });
});

afterEach(async () => {
  await later(1_000);
  expect(shownAlert()).toBeNull();
});

test('a second press starts no second action, and the result is dropped if the user leaves the screen', async () => {
  const { result: action } = await renderHook(() => useScreenAction('booking'), { wrapper: OnScreen });
  const ride = anAnswer<string>();
  const signals: AbortSignal[] = [];
  const booked: string[] = [];
  const book = async ({ signal, isCurrent }: ScreenActionContext) => {
    signals.push(signal);
    const id = await ride.promise;
    if (isCurrent()) booked.push(id);
  };
  const press = () => act(async () => void action.current.run(book));

  await press();
  await press();
  expect([signals.length, action.current.busy, action.current.isBusy()]).toEqual([1, true, true]);
  await leaveScreen();
  expect(signals[0].aborted).toBe(true);
  await press();
  await returnToScreen();
  expect([signals.length, action.current.busy]).toEqual([1, false]);
  await ride.give('ride-1');
  expect(booked).toEqual([]);

  await press();
  expect(booked).toEqual(['ride-1']);
});

test('after a sign-out the result of a running action is dropped, and no new action starts', async () => {
  const { result: action } = await renderHook(() => useScreenAction('wallet'), { wrapper: OnScreen });
  const answer = anAnswer<string>();
  const task = jest.fn(async ({ isCurrent }: ScreenActionContext) => {
    await answer.promise;
    expect(isCurrent()).toBe(false);
    throw new Error('late failure'); // no alert tells of it
  });
  const running = await begin(() => action.current.run(task));
  await act(async () => useAuthStore.setState({ token: null }));
  await answer.give('12.000 ₫');
  await running.outcome;
  await act(async () => action.current.run(task));
  expect(task).toHaveBeenCalledTimes(1);
});

test('a renewed token ends no action or reading of the shown page, but another account ends all of them', async () => {
  const signIn = (token: string, id: string) =>
    act(async () => useAuthStore.setState({ token, profile: { id, role: 'rider', phone: '0901234567' } }));
  await signIn('token-1', 'an');
  const { result } = await renderHook(() => ({ action: useScreenAction('wallet'), read: useVisit('wallet') }), {
    wrapper: OnScreen,
  });
  const answer = anAnswer<string>();
  const running: ScreenActionContext[] = [];
  const { outcome } = await begin(() =>
    result.current.action.run((context) => {
      running.push(context);
      return answer.promise;
    }),
  );
  const reading = result.current.read();
  const isGoingOn = () => [running[0].isCurrent(), !running[0].signal.aborted, reading?.isCurrent()];
  await signIn('token-2', 'an');
  expect([isGoingOn(), result.current.action.busy]).toEqual([[true, true, true], true]);
  await signIn('token-3', 'binh');
  expect([isGoingOn(), result.current.action.busy]).toEqual([[false, false, false], false]);
  await answer.give('12.000 ₫');
  await outcome;
});

test('no other action starts while the user is leaving the screen, but one can start when they return', async () => {
  const { result: action } = await renderHook(() => useScreenAction('profile'), { wrapper: OnScreen });
  const opened = jest.fn();
  await act(async () =>
    action.current.run((context) => {
      context.leave(opened);
      context.leave(opened);
    }),
  );
  expect(action.current.busy).toBe(true);
  await act(async () => action.current.run(opened));
  expect(opened).toHaveBeenCalledTimes(1);

  await leaveScreen();
  await returnToScreen();
  expect(action.current.busy).toBe(false);
  const leaveNowhere = (context: ScreenActionContext) =>
    context.leave(() => {
      throw new Error('no such route');
    });
  await act(async () => expect(action.current.run(leaveNowhere)).rejects.toThrow('no such route'));
  expect(action.current.isBusy()).toBe(false);
});

test('a lost connection is reported if it does not come back in time and the user is still on the screen', async () => {
  const { result: action } = await renderHook(() => useScreenAction('booking', { networkAware: true }), {
    wrapper: OnScreen,
  });
  const press = () => act(async () => void action.current.run(() => Promise.reject(lostConnection())));

  await press();
  await later(9_000);
  expect([shownAlert(), action.current.busy]).toEqual([null, true]);
  await later(1_000);
  expect(shownAlert()).toMatchObject({ title: 'Chưa thực hiện được' });
  expect(action.current.busy).toBe(false);
  await act(async () => pressAlert('Đóng'));

  await press();
  await leaveScreen();
  await later(20_000);
  expect(shownAlert()).toBeNull();
  await returnToScreen();
  await press();
  await appIs('background');
  await appIs('active');
  expect(action.current.busy).toBe(false);
  await later(20_000);
  expect(shownAlert()).toBeNull();
});

test('each error of a screen is shown once, without the line that the network notice shows', async () => {
  const onDismiss = jest.fn();
  const { rerender } = await renderHook(
    ({ error }: { error: string | null }) => useOperationErrorPopup(error, 'fare', onDismiss),
    { wrapper: OnScreen, initialProps: { error: null as string | null } },
  );
  await rerender({ error: NETWORK_ERROR_MESSAGE });
  await later(1_000);
  expect(shownAlert()).toBeNull();

  await rerender({ error: `Mã đã hết hạn.\n${NETWORK_ERROR_MESSAGE}` });
  await later(0);
  expect(shownAlert()).toMatchObject({ title: 'Chưa thể hoàn tất', message: 'Mã đã hết hạn.' });
  await rerender({ error: 'Giá đã thay đổi.' });
  await rerender({ error: 'Hết xe gần bạn.' }); // the popup of the first error has not opened yet
  await act(async () => pressAlert('Đóng'));
  expect(onDismiss).not.toHaveBeenCalled(); // a call would clear the newer error
  await later(700);
  expect(shownAlert()?.message).toBe('Hết xe gần bạn.');
  await act(async () => pressAlert('Đóng'));
  expect(onDismiss).toHaveBeenCalledTimes(1);

  await rerender({ error: null });
  await rerender({ error: 'Chưa xác nhận được kết quả.' });
  await later(700);
  expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả.');
  await rerender({ error: null }); // the screen has no error any more
  expect([shownAlert(), onDismiss.mock.calls.length]).toEqual([null, 1]);

  await rerender({ error: 'Hết xe gần bạn.' });
  await leaveScreen(); // before its turn
  await later(1_000);
  expect(shownAlert()).toBeNull();
  expect(onDismiss).toHaveBeenCalledTimes(2);
});

test('a form cancels its action when the app goes into the background, but not during waitForUser', async () => {
  const { result: form, rerender } = await renderHook(
    ({ phone }: { phone: string }) => useAuthAction(phone, useNavigation()),
    { wrapper: OnScreen, initialProps: { phone: '0912345678' } },
  );
  const answer = anAnswer<string>();
  const lost = await begin(() => form.current.run('continue', () => answer.promise));
  expect([form.current.busy, form.current.loading]).toEqual(['continue', true]);
  expect(await form.current.run('continue', async () => 'second press')).toBeNull();
  await appIs('background');
  expect(await form.current.run('continue', async () => 'in the background')).toBeNull();
  await appIs('active');
  await answer.give('late');
  expect([await lost.outcome, form.current.busy]).toEqual([null, null]);

  const code = anAnswer<string>();
  const verify = async (signal: AbortSignal) => {
    const typed = await form.current.waitForUser(signal, () => code.promise);
    return `${typed} ok`;
  };
  const verified = await begin(() => form.current.run('verify', verify));
  expect([form.current.busy, form.current.loading]).toEqual(['verify', false]);
  await appIs('background');
  await code.give('1234');
  await later(60_000);
  await appIs('active');
  expect(await verified.outcome).toEqual({ value: '1234 ok' });

  const other = anAnswer<string>();
  const replaced = await begin(() =>
    form.current.run('verify', (signal) => form.current.waitForUser(signal, () => other.promise)),
  );
  await rerender({ phone: '0987654321' });
  expect([form.current.busy, form.current.loading]).toEqual([null, false]);
  await other.give('1234');
  expect(await replaced.outcome).toBeNull();
});

test('a form waits for the connection before it reports the failure; a status read does not', async () => {
  const { result: form } = await renderHook(() => useAuthAction('login', useNavigation()), { wrapper: OnScreen });
  const failures: string[] = [];
  const start = (kind: string) =>
    act(async () => {
      form.current.run(kind, () => Promise.reject(lostConnection())).catch(() => failures.push(kind));
    });
  await start('status');
  expect(failures).toEqual(['status']);
  await start('continue');
  expect([failures.length, form.current.busy]).toEqual([1, 'continue']);
  await act(async () => {
    updateActionConnection('offline');
    updateActionConnection('online');
  });
  expect([failures.length, form.current.busy]).toEqual([2, null]);
});

test('a permission flow ends with the screen, its subject and the account, not with a renewed session', async () => {
  const { result: start, rerender } = await renderHook(({ ride }: { ride: string }) => usePermissionAction(ride), {
    wrapper: OnScreen,
    initialProps: { ride: 'ride-1' },
  });
  const first = start.current();
  const second = start.current();
  expect([first.signal.aborted, first.shouldContinue(), second.shouldContinue()]).toEqual([true, false, true]);
  await leaveScreen();
  expect([second.signal.aborted, second.shouldContinue()]).toEqual([true, false]);
  await returnToScreen();

  const startForFirstRide = start.current;
  const third = startForFirstRide();
  await rerender({ ride: 'ride-2' });
  expect([third.signal.aborted, startForFirstRide().shouldContinue()]).toEqual([true, false]);
  const fourth = start.current();
  expect(fourth.shouldContinue()).toBe(true);
  await act(async () => useAuthStore.setState({ token: 'token-2' }));
  expect(fourth.shouldContinue()).toBe(true);
  const profile = { id: 'somebody-else', role: 'rider', phone: '0909999999' } as const;
  await act(async () => useAuthStore.setState({ token: 'token-3', profile }));
  expect([fourth.signal.aborted, fourth.shouldContinue()]).toEqual([true, false]);
});

test('useHardwareBack takes the phone’s back button only while it is enabled and the screen is in front', async () => {
  const onBack = jest.fn();
  const { rerender } = await renderHook((enabled: boolean) => useHardwareBack(enabled, onBack), {
    wrapper: OnScreen,
    initialProps: true,
  });
  expect(testDevice.send('hardwareBack')).toContain(true);
  await leaveScreen();
  expect(testDevice.send('hardwareBack')).not.toContain(true);
  await returnToScreen();
  await rerender(false);
  expect(testDevice.send('hardwareBack')).not.toContain(true);
  expect(onBack).toHaveBeenCalledTimes(1);
});
