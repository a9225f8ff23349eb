/*
 * Runs the documents screen against a scripted server, with fake timers and a test device, to
 * check what happens to a rider's entry when sending, reading or the app itself is interrupted.
 * Most cases start from changeTaxCode, which leaves an open form with one unsent change; a case
 * then scripts the next answers and presses the buttons. Success is seen by the arrival at
 * RiderRegistration, and repeated sends by their submission ids. Time passes only through later,
 * so the waits must be longer than the scripted delays.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen, userEvent } from '@testing-library/react-native';
import { emitRiderReview } from '@/account/review/riderReviewBroadcast';
import type { ProfileReviewView } from '@/account/review/riderReviewModel';
import { aRiderReview } from '@/account/review/testReviews';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { updateActionConnection } from '@/core/network/connectionMonitor';
import { appIs, later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { cacheFolder, makeFolder, writeText } from '@/platform/files';
import { deleteEarlierPhotos } from '@/platform/photoFiles';
import { testDevice } from '@/platform/testDevice';
import { RiderDocumentsUpdateScreen } from './RiderDocumentsUpdateScreen';

const READ = 'GET /me/rider-review';
const SEND = 'POST /me/rider-review';
const TAX_CODE = '0123456789';

const RIDER = { id: 'rider-1', role: 'rider', phone: '0901234567' } as const;

interface Submission {
  submissionId: string;
  changes: { key: string; value: string }[];
}

// The timers, device, read cache and session are shared by the tests, so they are set again before
// each one. A cached review left by an earlier test could otherwise be shown in place of the
// scripted one.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useAuthStore.setState({
    token: 'token',
    role: 'rider',
    profile: RIDER,
  });
});

afterEach(() => later(1_000)); // lets the pause after a popup end

/** Opens the form of a rider who has a tax code, and changes it. */
async function changeTaxCode() {
  // A verified value makes the section neither new nor refused, which is why the button pressed
  // below is “Cập nhật”.
  const onRecord = { value: '9876543210', status: 'VERIFIED' } as const;
  let view: ProfileReviewView = aRiderReview({ personalTaxCode: onRecord });
  // Acts as the server's store: it replaces the view by one with the sent value under review and
  // raises the revision by one. It takes the first change alone, which is enough because a changed
  // tax code is sent without the card fields.
  const save = ({ submissionId, changes }: Submission) => {
    const [{ value }] = changes;
    // The requestId repeats the submissionId, which ties the stored value to the send that caused
    // it.
    const sent = { value, status: 'SUBMITTED', editable: false, requestId: submissionId, fingerprint: 'sent' } as const;
    view = aRiderReview({ personalTaxCode: sent }, { revision: view.revision + 1 });
    return { data: view };
  };
  // Both answers are functions, so a read after a send returns the view as it is by then.
  const server = scriptServer({ [READ]: () => ({ data: view }), [SEND]: ({ body }) => save(body as Submission) });
  await openScreen('RiderDocumentsUpdate', RiderDocumentsUpdateScreen, {
    params: { group: 'identity' },
    leadsTo: ['RiderRegistration'],
  });
  await later(10);
  await press('Cập nhật');
  await fireEvent.changeText(screen.getByLabelText('Mã số thuế'), TAX_CODE);
  return {
    server,
    // A getter, because save replaces the variable; a plain property would keep the view from
    // before the send.
    view: () => view,
    // The change is stored but the reply is lost, so the server knows more than the phone.
    saveWithoutAnswer: ({ body }: { body: unknown }): ScriptedAnswer => {
      save(body as Submission);
      return 'lost';
    },
    // One id for each send, in order: the length counts the requests, and a set of the ids shows
    // whether they belong to one submission.
    sent: () =>
      server.requests.filter(({ call }) => call === SEND).map(({ body }) => (body as Submission).submissionId),
  };
}

const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));
const typed = () => screen.getByLabelText('Mã số thuế').props.value;
const close = () => act(async () => pressAlert());

test('if a change is saved while another app is in front, its form closes on the return', async () => {
  const { server, sent } = await changeTaxCode();
  // The app goes to the background while the request is open, and the reply follows after 5,000
  // ms. The wait of 6,000 ms below therefore ends with the change saved but the form still open.
  server.answer(SEND, async () => {
    await appIs('background');
    return { data: aRiderReview({}, { revision: 9 }), afterMs: 5_000 };
  });
  await press('Gửi duyệt');
  await later(6_000);
  expect(screen.queryByText('RiderRegistration')).toBeNull();
  await appIs('active');
  await later(100);
  expect(screen.getByText('RiderRegistration')).toBeTruthy();
  expect(sent()).toHaveLength(1);
});

test('the entries stay after a renewed session, but not for another account', async () => {
  const { server, view } = await changeTaxCode();
  // The reply to a read takes 3,000 ms, so the entry is checked both before and after the wait of
  // 4,000 ms.
  server.answer(READ, { data: view(), afterMs: 3_000 });
  // The token and the phone number change but the id does not. The form is keyed by the account
  // id, so it stays mounted; the switch to rider-2 below mounts a new one without the entry.
  const session = { token: 'renewed', profile: { ...RIDER, phone: '0912345678' } };
  await act(() => useAuthStore.getState().refreshRiderSession(session, 'token', new AbortController().signal));
  expect(typed()).toBe(TAX_CODE);
  await later(4_000);
  expect(typed()).toBe(TAX_CODE);
  await act(async () => useAuthStore.setState({ token: 'other', profile: { ...RIDER, id: 'rider-2' } }));
  await later(100);
  expect(screen.queryByDisplayValue(TAX_CODE)).toBeNull();
});

test('a submission without an answer is recognised in the next review', async () => {
  const { server, saveWithoutAnswer, view, sent } = await changeTaxCode();
  server.answer(SEND, saveWithoutAnswer);
  await press('Gửi duyệt');
  await later(30_000);
  expect(shownAlert()?.title).toBe('Chưa xác nhận kết quả gửi');
  await close();
  await press('Huỷ bỏ');
  expect(shownAlert()?.message).toBe('Chưa xác nhận kết quả gửi. Bạn có thể kiểm tra trạng thái hồ sơ khi mở lại.');
  await close(); // the form stays open
  expect(typed()).toBe(TAX_CODE);

  await act(async () => emitRiderReview(view()));
  // The stored view carries the id of the lost submission, so the form can close without a second
  // request.
  await later(100);
  expect(screen.getByText('RiderRegistration')).toBeTruthy();
  expect(sent()).toHaveLength(1);
});

test('without a connection, the rider is told, nothing is sent, and no outcome is left open', async () => {
  const { sent } = await changeTaxCode();
  updateActionConnection('offline');
  await press('Gửi duyệt');
  // The connection comes back only after the attempt has ended, so no late send can hide behind
  // it.
  await later(10_100);
  updateActionConnection('online');
  expect(shownAlert()?.message).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
  await close();
  await press('Huỷ bỏ');
  // The question is about unsent changes, not about an unconfirmed result as after a lost reply:
  // here it is certain that nothing went out.
  expect(shownAlert()?.title).toBe('Bỏ thay đổi chưa gửi?');
  await close();
  expect(sent()).toHaveLength(0);
});

test('a submission that never arrived is sent again under the same id', async () => {
  const { server, view, sent } = await changeTaxCode();
  // Unlike saveWithoutAnswer, the first answer stores nothing. The second one returns the
  // submission's id on the fields, as a server would that has accepted it.
  server.answer(SEND, 'lost', ({ body }) => {
    const { submissionId } = body as Submission;
    return {
      data: { ...view(), revision: 9, fields: view().fields.map((field) => ({ ...field, requestId: submissionId })) },
    };
  });
  await press('Gửi duyệt');
  await later(30_000);
  await close();
  await press('Gửi duyệt');
  await later(100);
  expect(screen.getByText('RiderRegistration')).toBeTruthy();
  // Two requests with one id: a repeat under a new id would look like a second submission to the
  // server.
  expect(new Set(sent()).size).toBe(1);
  expect(sent()).toHaveLength(2);
});

test('the server’s refusal is shown at its field, and the entries stay', async () => {
  const { server } = await changeTaxCode();
  const refusal = 'Mã số thuế không tồn tại.';
  server.answer(SEND, {
    status: 422,
    data: { error: 'Thông tin chưa hợp lệ.', fieldErrors: { personalTaxCode: refusal } },
  });
  await press('Gửi duyệt');
  await later(100);
  // The popup lists the error of the field, not the general text of the answer. After it is
  // closed, the same text must still be found at the input.
  expect(shownAlert()?.message).toBe(`• ${refusal}`);
  await close();
  expect(screen.getByText(refusal)).toBeTruthy();
  expect(typed()).toBe(TAX_CODE);
});

test('a review that could not be read can be read again, and then the entries can be sent', async () => {
  const { server, view, sent } = await changeTaxCode();
  server.answer(READ, { status: 503 });
  // A broadcast without a review makes the screen read again, and that read now fails. The view
  // from before stays, so the form remains open with its button disabled.
  await act(async () => emitRiderReview());
  await later(40_000);
  await close();
  expect(screen.getByRole('button', { name: 'Gửi duyệt' })).toBeDisabled();

  server.answer(READ, () => ({ data: view() }));
  await press('Thử lại');
  await later(100);
  expect([typed(), screen.queryByText('Thử lại')]).toEqual([TAX_CODE, null]);
  await press('Gửi duyệt');
  await later(100);
  expect(sent()).toHaveLength(1);
});

test('if the section goes under review elsewhere, the form says so and shows the values on record', async () => {
  await changeTaxCode();
  // Submitted and not editable, with a higher revision: the section is now waiting for a decision
  // that this form did not ask for.
  const elsewhere = { value: '1111111111', status: 'SUBMITTED', editable: false } as const;
  await act(async () => emitRiderReview(aRiderReview({ personalTaxCode: elsewhere }, { revision: 5 })));
  await later(100);
  expect(shownAlert()?.message).toBe('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.');
  await close();
  expect(screen.getByText('1111111111')).toBeTruthy();
  // A pending section that is not being edited gets no action label, so the send button is gone
  // and not merely disabled.
  expect(screen.queryByText('Gửi duyệt')).toBeNull();

  const refused = { ...elsewhere, status: 'REJECTED', editable: true } as const;
  await act(async () => emitRiderReview(aRiderReview({ personalTaxCode: refused }, { revision: 6 })));
  await press('Nộp lại');
  // The entry outlives the time in which the record was shown, and comes back when editing starts
  // again.
  expect(typed()).toBe(TAX_CODE);
});

test('a submission succeeds although an operator decides another field at the same moment', async () => {
  const { server, sent } = await changeTaxCode();
  const newer = aRiderReview({ avatar: { status: 'VERIFIED' } }, { revision: 4 });
  // The first send is refused as a conflict and the next one succeeds. Reaching the next screen
  // without an alert means that the form repeated the send by itself, under the same id.
  server.answer(SEND, { status: 409, data: { error: 'Hồ sơ vừa thay đổi.' } }, { data: { ...newer, revision: 5 } });
  await press('Gửi duyệt');
  await later(100);
  expect(shownAlert()).toBeNull();
  expect(screen.getByText('RiderRegistration')).toBeTruthy();
  expect(new Set(sent()).size).toBe(1);
});

test('a value that was changed on another phone is not replaced before the rider has seen it', async () => {
  const { server, sent } = await changeTaxCode();
  const elsewhere = { value: '1111111111', status: 'VERIFIED', fingerprint: 'newer' } as const;
  // The newer value is returned by a read, not broadcast, so the form learns of it only after the
  // press. It must read before it sends, or the value from the other phone would be overwritten
  // unseen.
  server.answer(READ, { data: aRiderReview({ personalTaxCode: elsewhere }, { revision: 5 }) });
  await press('Gửi duyệt');
  await later(100);
  expect(shownAlert()?.message).toBe('Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.');
  await close();
  expect(sent()).toEqual([]);
  expect(typed()).toBe(TAX_CODE);
  // The second press comes after the popup, so the rider knows of the newer value and the send may
  // go out.
  await press('Gửi duyệt');
  await later(100);
  expect(sent()).toHaveLength(1);
});

test('if the phone closes the app during a photo, the form continues when it opens again', async () => {
  const FOLDER = `${cacheFolder}ImageManipulator/`;
  const photoOf = (name: string) => ({ uri: FOLDER + name, width: 4_000, height: 3_000 });
  // An image without a source address gives undefined here, hence the optional call in the filter
  // below.
  const photos = () => screen.container.queryAll(({ type }) => type === 'Image').map(({ props }) => props.source.uri);
  await deleteEarlierPhotos();
  const { server } = await changeTaxCode();
  testDevice.set('photo', photoOf('front.jpg'));
  await press('Chụp CCCD mặt trước');
  await later(1_000);
  await makeFolder(FOLDER);
  // The first photo needs a real file, because a photo whose file is gone is left out when the
  // entries are restored.
  await writeText(`${FOLDER}front.jpg#jpeg`, 'a photo');
  // The camera never answers, and the unmount below follows while it is open, as if the phone had
  // closed the app.
  testDevice.set('camera', 'hang');
  await press('Chụp CCCD mặt sau');
  await later(1_000);
  await screen.unmount();

  testDevice.set('photoTakenBefore', photoOf('back.jpg'));
  const open = async (group: 'identity' | 'bank') => {
    await openScreen('RiderDocumentsUpdate', RiderDocumentsUpdateScreen, { params: { group } });
    await later(1_000);
  };
  // The bank section is opened first to show that it takes neither the stored front photo nor the
  // waiting one from the camera, and that it leaves both for the identity section.
  await open('bank');
  expect(photos().filter((uri) => uri?.startsWith(FOLDER))).toEqual([]);
  await screen.unmount();

  await open('identity');
  expect(typed()).toBe(TAX_CODE);
  // The front comes from the restored entries, the back from the photo that the device hands over
  // after the restart.
  expect(photos()).toEqual(expect.arrayContaining([`${FOLDER}front.jpg#jpeg`, `${FOLDER}back.jpg#jpeg`]));
  expect(server.calls()).not.toContain(SEND); // nothing is sent before the rider has seen it
});
