/*
 * Tests the emergency contact form against a scripted server, with a fake clock. `Page` stands in
 * for the screen: it keeps the dossier and takes over any newer one that the form reads. The tests
 * type into the fields, send, and then check the popup, the texts at the fields and the requests
 * that were made.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { render, screen, userEvent } from '@testing-library/react-native';
import { type ComponentProps, useState } from 'react';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aDossier, anEmptyField } from '../fields/testDossier';
import { DriverContactEditForm } from './DriverContactEditForm';

const READ = 'GET /drivers/me/onboarding';
const SEND = 'PATCH /drivers/me/onboarding';

/**
 * This dossier is at revision 7, the number that the first test expects in the request.
 */
const empty = aDossier([anEmptyField('emergencyName'), anEmptyField('emergencyPhone')]);
const submitted = { submitted: true, submittedRevision: 8, editable: false } as const;
/**
 * Holds the same name and number that the tests type, so a form that reads this dossier can
 * recognize its own entries as saved.
 */
const saved = aDossier(
  [
    anEmptyField('emergencyName', { ...submitted, value: 'Lê Hoa' }),
    anEmptyField('emergencyPhone', { ...submitted, value: '0912345678' }),
  ],
  { revision: 8 },
);

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // The mock is shared by all tests, so calls left from an earlier one would spoil the counts.
  confirmed.mockClear();
  useAuthStore.setState({ token: 'token', role: 'driver' });
});

afterEach(() => later(1_000)); // the pause after a popup ends

const confirmed = jest.fn();

/**
 * The given props come last, so a test that passes its own `view` overrides the one kept in state.
 */
function Page(form: Partial<ComponentProps<typeof DriverContactEditForm>>) {
  const [view, setView] = useState(empty);
  return <DriverContactEditForm view={view} onSubmitted={confirmed} onReloaded={setView} onBack={() => {}} {...form} />;
}

/**
 * User events wait between key presses. Under fake timers these waits would never end unless the
 * clock is moved for them.
 */
const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
const nameInput = () => screen.getByLabelText('Họ tên người liên hệ');
const phoneInput = () => screen.getByLabelText('SĐT người liên hệ');
/**
 * Moves the clock on by a minute after the press, so that timers the send starts within that time
 * have run before the checks.
 */
const send = async () => {
  await user.press(screen.getByRole('button', { name: 'Gửi yêu cầu' }));
  await later(60_000);
};

test('an incomplete contact shows its errors at the fields, and a pasted number is accepted', async () => {
  const server = scriptServer({ [SEND]: { data: saved } });
  await render(<Page />, { wrapper: OnScreen });
  await later(100);
  expect(screen.getByRole('button', { name: 'Gửi yêu cầu' })).toBeDisabled();

  await user.type(nameInput(), 'Lê Hoa');
  await send();
  expect(shownAlert()?.message).toBe('• Nhập số điện thoại.');
  expect(screen.getByText('Nhập số điện thoại.')).toBeTruthy();
  // The missing number is found on the device, so no request is made.
  expect(server.calls()).toEqual([]);

  // The country code and the spaces are removed as the text enters the draft, and the error goes
  // away without another send.
  await user.paste(phoneInput(), '+84 912 345 678');
  expect(phoneInput().props.value).toBe('0912345678');
  expect(screen.queryByText('Nhập số điện thoại.')).toBeNull();
  await send();
  expect(server.requests[0].body).toMatchObject({
    revision: 7,
    changes: [
      { fieldKey: 'emergencyName', value: 'Lê Hoa' },
      { fieldKey: 'emergencyPhone', value: '0912345678' },
    ],
  });
  expect(confirmed).toHaveBeenCalledWith(saved);
});

test('a send without an answer is not repeated: the next press finds it saved', async () => {
  // Both the send and the read fail, so the form cannot find out whether its entries were stored.
  const server = scriptServer({ [SEND]: 'lost', [READ]: 'lost' });
  await render(<Page />, { wrapper: OnScreen });
  await user.type(nameInput(), 'Lê Hoa');
  await user.type(phoneInput(), '0912345678');
  await send();
  expect(shownAlert()?.message).toBe('Chưa gửi được thông tin người liên hệ.');
  expect(confirmed).not.toHaveBeenCalled();

  // The read now returns revision 8 with the same entries. The second press must confirm from
  // that, so the number of sends stays at one.
  server.answer(READ, { data: saved });
  await send();
  expect(confirmed).toHaveBeenCalledTimes(1);
  expect(server.calls().filter((call) => call === SEND)).toHaveLength(1);
});

test('an error from the server is shown at its field', async () => {
  const refusal = 'Số này đã bị chặn.';
  scriptServer({ [SEND]: { status: 400, data: { fieldErrors: { emergencyPhone: refusal } } } });
  await render(<Page presentation="modal" />, { wrapper: OnScreen });
  await user.type(nameInput(), 'Lê Hoa');
  await user.type(phoneInput(), '0912345678');
  await send();
  expect(screen.getByText(refusal)).toBeTruthy();
  // A refused send must not cost the driver what they typed.
  expect(nameInput().props.value).toBe('Lê Hoa');
});

test('the reason of a refusal is shown at its field until the driver changes it', async () => {
  // Both fields carry the same reason, so the number of matches tells how many are still shown:
  // two, then one, then none.
  const refused = { submitted: true, status: 'REJECTED', reason: 'Số này không liên lạc được.' } as const;
  const name = anEmptyField('emergencyName', { ...refused, value: 'Lê Hoa' });
  const phone = anEmptyField('emergencyPhone', { ...refused, value: '0912345678' });
  await render(<Page view={aDossier([name, phone])} />, { wrapper: OnScreen });
  expect(screen.getAllByText(refused.reason)).toHaveLength(2);
  await user.type(nameInput(), 'ng');
  expect(screen.getAllByText(refused.reason)).toHaveLength(1);
  // Emptying a field counts as a change too.
  await user.clear(phoneInput());
  expect(screen.queryByText(refused.reason)).toBeNull();
});

test('if the name is closed while the driver edits it, they are told and see the stored one', async () => {
  const { rerender } = await render(<Page />, { wrapper: OnScreen });
  await user.type(nameInput(), 'Lê Hoa');
  const name = anEmptyField('emergencyName', { ...submitted, value: 'Trần Mai' });
  // Only the name is closed in the new revision; the number can still be edited.
  await rerender(<Page view={aDossier([name, anEmptyField('emergencyPhone')], { revision: 8 })} />);
  await later(100);
  expect(shownAlert()?.message).toBe('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.');
  expect(nameInput().props.value).toBe('Trần Mai');
  // With the typed name dropped and no number entered, there is nothing left to send.
  expect(screen.getByRole('button', { name: 'Gửi yêu cầu' })).toBeDisabled();
});
