/*
 * Runs the bank form against a scripted server and fake timers, and checks what becomes of typed
 * entries when the dossier changes under them. The dossier is held in a store outside React, so a
 * test can replace it while the form is open, and the form's own callbacks write to the same
 * store. Each test mounts the page through typeNumber, then sends, announces a newer dossier, or
 * does both.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, screen, userEvent } from '@testing-library/react-native';
import { createStore, useStore } from 'zustand';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { receivingAccountDraft } from '../data/receivingAccount';
import type { DossierChange, DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField } from '../fields/testDossier';
import { BankEditForm } from './BankEditForm';

const READ = 'GET /drivers/me/onboarding';
const SEND = 'PATCH /drivers/me/onboarding';
const NUMBER = 'Số tài khoản ngân hàng';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver' });
});
afterEach(() => later(1_000)); // the pause after a popup ends

/**
 * The overrides reach only the account number, and come after its value so that they can replace
 * it. The other fields stay the same in every revision.
 */
const dossier = (account: Partial<DossierField> = {}, revision = 7) =>
  aDossier(
    [
      aField('bankName', { value: 'ACB' }),
      aField('bankAccount', { value: '11112222', ...account }),
      aField('bankAccountHolder', { value: 'TRAN VAN HUNG' }),
      aField('document:bankAccountQr'),
    ],
    { revision },
  );

/** The dossier that the page of the form holds. */
const held = createStore(() => ({ view: dossier() }));
const hold = (view: DriverOnboardingView) => held.setState({ view });

/**
 * The initial draft is computed again from the held dossier at each render, so a newer dossier
 * also changes that prop. What was typed has to survive this.
 */
function Page() {
  const { view } = useStore(held);
  return (
    <BankEditForm
      initial={receivingAccountDraft(view)}
      view={view}
      onBack={() => {}}
      onReloaded={hold}
      onSubmitted={hold}
    />
  );
}

/** A driver types another number. */
async function typeNumber() {
  // The store outlives a test, so the first dossier is put back before the form takes its initial
  // draft from it.
  hold(dossier());
  await render(<Page />, { wrapper: OnScreen });
  await user.clear(screen.getByLabelText(NUMBER));
  await user.type(screen.getByLabelText(NUMBER), '55556666');
}

/** The page gets a newer dossier. */
async function announce(view: DriverOnboardingView) {
  await act(async () => hold(view));
  await later(100);
}

/**
 * The waits between simulated key presses use timers, which are fake here, so the events have to
 * advance them.
 */
const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
const shownNumber = () => screen.getByLabelText(NUMBER).props.value;
const sendButton = () => screen.getByRole('button', { name: 'Gửi duyệt' });
const closeAlert = () => act(async () => pressAlert());

test('a number that another phone has sent is replaced only after the driver has been told', async () => {
  const elsewhere = dossier({ value: '99998888', fingerprint: 'newer' }, 8);
  const server = scriptServer({ [READ]: { data: elsewhere }, [SEND]: { data: dossier({ value: '55556666' }, 9) } });
  await typeNumber();
  await announce(elsewhere);
  await user.press(sendButton());
  await later(1_000);
  expect(shownAlert()?.message).toBe('Chưa gửi được yêu cầu cập nhật.');
  // The first press only reads. Revision 8 holds 99998888, which the driver has not been told
  // about, so 55556666 must not go out yet.
  expect(server.calls()).toEqual([READ]);
  await closeAlert();

  await user.press(sendButton());
  await later(1_000);
  // Request 0 is the read from the first press, so request 1 is the send.
  const { revision, changes } = server.requests[1].body as { revision: number; changes: DossierChange[] };
  // The send names revision 8 and the fingerprint read with it, not revision 7 that the form began
  // with. The untouched bank name and holder are left out.
  expect([revision, changes]).toEqual([8, [{ fieldKey: 'bankAccount', fingerprint: 'newer', value: '55556666' }]]);
});

test('if a field is closed while the driver edits it, they are told and see the stored value', async () => {
  const tooShort = 'Số tài khoản cần 8–16 chữ số.';
  await typeNumber();
  await user.clear(screen.getByLabelText(NUMBER));
  // Four digits are fewer than the eight required, so the form shows an error that the closing of
  // the field must then remove.
  await user.type(screen.getByLabelText(NUMBER), '5555');
  await user.press(sendButton());
  await closeAlert();
  expect(screen.getByText(tooShort)).toBeTruthy();

  await announce(dossier({ value: '99998888', status: 'SUBMITTED', editable: false }, 8));
  expect(screen.queryByText(tooShort)).toBeNull();
  await later(1_000);
  expect(shownAlert()?.message).toBe('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.');
  await closeAlert();
  expect(shownNumber()).toBe('99998888');
  expect(sendButton()).toBeDisabled();

  await announce(dossier({ value: '99998888', status: 'REJECTED' }, 9));
  expect(shownNumber()).toBe('5555'); // what was typed is kept
});

test('if a field was closed unnoticed, the others are sent only after the driver has been told', async () => {
  const closed = dossier({ status: 'SUBMITTED', editable: false, fingerprint: 'newer' }, 8);
  const server = scriptServer({ [READ]: { data: closed }, [SEND]: [{ status: 409 }, { data: dossier({}, 9) }] });
  await typeNumber();
  // A second entry leaves something to send once the number is closed.
  await user.type(screen.getByLabelText('Tên (theo tài khoản ngân hàng)'), ' EM');
  await user.press(sendButton());
  await later(1_000);
  expect(shownAlert()?.message).toBe('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.');
  await closeAlert();
  // The page still held revision 7, so the form sent at once, got the 409 and then read the
  // dossier.
  expect(server.calls()).toEqual([SEND, READ]);

  await user.press(sendButton());
  await later(1_000);
  // The lengths of the arrays must match too, so this also proves that the closed number is not
  // sent.
  expect(server.requests[2].body).toMatchObject({ changes: [{ fieldKey: 'bankAccountHolder' }] });
});
