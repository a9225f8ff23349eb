import { beforeEach, describe, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { useState } from 'react';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { forgetOldCameraDraft } from '@/core/screen/cameraDraft';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { shownAlert } from '@/platform/alert.fake';
import { cacheFolder, deleteFile, fileInfo, makeFolder, writeText } from '@/platform/files';
import { deleteEarlierPhotos } from '@/platform/photoFiles';
import { testDevice } from '@/platform/testDevice';
import { launchKycCamera } from '@/ui/photos/photoCapture';
import type { DossierChange, DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { useDriverDossierForm } from './useDriverDossierForm';

const READ = 'GET /drivers/me/onboarding';
const SEND = 'PATCH /drivers/me/onboarding';
const UPLOAD = 'POST /driver-applications/uploads';
const UNSENT = 'Chưa gửi được hồ sơ.';
const MOVED_ON = 'Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.';

const address = aField('address', { value: '1 Lê Lợi' });
const licence = aField('document:licenseFront');
const vehicle = anEmptyField('document:carVehiclePhotos', { documentKey: 'carVehiclePhotos' });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver' });
});

/** A dossier on a server that takes changes only of its newest revision. */
function dossierOnServer() {
  const kept = { view: aDossier([address, aField('temporaryAddress'), licence, vehicle]) };
  const change = (key: string, values: Partial<DossierField>) => {
    const fields = kept.view.fields.map((field) =>
      field.key === key ? { ...field, ...values, fingerprint: `${field.fingerprint}+` } : field,
    );
    kept.view = { ...kept.view, fields };
  };
  const revise = () => {
    kept.view = { ...kept.view, revision: kept.view.revision + 1 };
    return { data: kept.view };
  };
  const save = (body: unknown): ScriptedAnswer => {
    const { revision, changes } = body as { revision: number; changes: DossierChange[] };
    if (revision !== kept.view.revision) return { status: 409, data: { error: 'Hồ sơ vừa thay đổi.' } };
    const submitted = { status: 'SUBMITTED', editable: false, submittedRevision: revision + 1 } as const;
    for (const { fieldKey, value } of changes) change(fieldKey, { ...submitted, value });
    return revise();
  };
  const server = scriptServer({
    [READ]: () => ({ data: kept.view }),
    [SEND]: ({ body }) => save(body),
    [UPLOAD]: () => ({ data: { url: '/uploads/new.jpg' } }),
  });
  return {
    server,
    save,
    saveWithoutAnswer: ({ body }: { body: unknown }): ScriptedAnswer => {
      save(body);
      return 'lost';
    },
    view: () => kept.view,
    /** An operator decides on a field. */
    review(key: string, values: Partial<DossierField>) {
      change(key, values);
      revise();
    },
    sentRevisions: () =>
      server.requests.filter(({ call }) => call === SEND).map(({ body }) => (body as { revision: number }).revision),
  };
}

/** The form on a screen that holds the dossier, as its screens do. */
function useFormOnScreen(
  first: DriverOnboardingView,
  keys: string[],
  onSubmitted: (view: DriverOnboardingView) => void,
  resubmitOnly: boolean,
) {
  const [view, setView] = useState(first);
  const fields = view.fields.filter((field) => keys.includes(field.key));
  const scope = keys.length > 1 ? 'section' : 'field';
  return { form: useDriverDossierForm(view, fields, onSubmitted, setView, { scope, resubmitOnly }), setView };
}

async function openForm(view: DriverOnboardingView, keys: string[], resubmitOnly = false) {
  const onSubmitted = jest.fn<(view: DriverOnboardingView) => void>();
  const { result, unmount } = await renderHook(() => useFormOnScreen(view, keys, onSubmitted, resubmitOnly), {
    wrapper: OnScreen,
  });
  const form = () => result.current.form;
  return {
    form,
    onSubmitted,
    unmount,
    type: (key: string, text: string) => act(async () => form().updateValue(aField(key), text)),
    takePhoto: async () => {
      await act(async () => void form().capture(licence, 0));
      await later(1_000);
    },
    press: async () => {
      await act(async () => void form().save());
      await later(30_000);
    },
    /** The screen gets a newer dossier. */
    announce: (newer: DriverOnboardingView) => act(async () => result.current.setView(newer)),
  };
}

test('a send without an answer is found to be saved, and not repeated', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, dossier.saveWithoutAnswer);
  const { type, press, form, onSubmitted } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  await press();
  expect(dossier.sentRevisions()).toEqual([7]);
  expect(onSubmitted).toHaveBeenCalledWith(dossier.view());
  expect(form().error).toBeNull();
});

test('a send that never arrived is sent again once the server answers', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, 'lost', ({ body }) => dossier.save(body));
  const { type, press, onSubmitted } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  await press();
  expect(dossier.sentRevisions()).toEqual([7, 7]);
  expect(dossier.view().revision).toBe(8);
  expect(onSubmitted).toHaveBeenCalledTimes(1);
});

test('while the server does not answer, a send stays unconfirmed until a newer dossier shows that it was saved', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, dossier.saveWithoutAnswer);
  dossier.server.answer(READ, 'lost');
  const { type, press, form, onSubmitted, announce } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  await press();
  expect(form()).toMatchObject({ error: UNSENT, submissionCount: 1, busy: null });
  expect(onSubmitted).not.toHaveBeenCalled();

  await announce(dossier.view());
  expect(onSubmitted).toHaveBeenCalledTimes(1);
  expect(dossier.sentRevisions()).toEqual([7]);
});

test('what was typed after an unconfirmed send is kept', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, dossier.saveWithoutAnswer);
  dossier.server.answer(READ, 'lost');
  const { type, press, form, onSubmitted, announce } = await openForm(dossier.view(), ['address', 'temporaryAddress']);
  await type('address', '2 Lê Lợi');
  await press();
  await type('temporaryAddress', '3 Lê Lợi');
  await announce(dossier.view());
  expect(onSubmitted).not.toHaveBeenCalled();
  expect(form()).toMatchObject({ baselineRevision: 8, changedKeys: ['temporaryAddress'] });
});

test('if the same field was changed after an unconfirmed send, that change is not sent, and the driver is told', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, dossier.saveWithoutAnswer);
  dossier.server.answer(READ, 'lost');
  const { type, press, form, onSubmitted, announce } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  await press();
  await type('address', '3 Lê Lợi');
  await announce(dossier.view());
  expect(onSubmitted).not.toHaveBeenCalled();
  expect(form()).toMatchObject({ error: MOVED_ON, draft: { values: { address: '2 Lê Lợi' } }, hasDraftChanges: false });
});

test('if a field is closed while the driver edits it, they are told and see the stored value; the others can be sent', async () => {
  const dossier = dossierOnServer();
  const { type, press, form, onSubmitted, announce } = await openForm(dossier.view(), ['address', 'temporaryAddress']);
  await type('address', '2 Lê Lợi');
  await type('temporaryAddress', '3 Lê Lợi');
  dossier.review('address', { status: 'SUBMITTED', editable: false, value: '9 Lê Lợi' });
  await announce(dossier.view());
  expect(form()).toMatchObject({ error: MOVED_ON, changedKeys: ['temporaryAddress'] });
  expect(form().draft.values).toEqual({ address: '9 Lê Lợi', temporaryAddress: '3 Lê Lợi' });

  dossier.server.answer(SEND, dossier.saveWithoutAnswer);
  await press();
  expect(onSubmitted).toHaveBeenCalledTimes(1);
  expect(dossier.sentRevisions()).toEqual([8]);
});

test('an operator who decides on another field does not prevent the send, and one press makes one revision', async () => {
  const dossier = dossierOnServer();
  const { type, press, onSubmitted } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  dossier.review('document:licenseFront', { status: 'REJECTED' });
  await press();
  expect(dossier.sentRevisions()).toEqual([7, 8]);
  expect(dossier.view().revision).toBe(9);
  expect(onSubmitted).toHaveBeenCalledTimes(1);
});

test('if an operator decides on the same field, the first press stops, so that the driver sees the decision', async () => {
  const dossier = dossierOnServer();
  const { type, press, form, onSubmitted } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  dossier.review('address', { status: 'REJECTED', reason: 'Không rõ số nhà' });
  await press();
  expect(form()).toMatchObject({ error: UNSENT, draft: { values: { address: '2 Lê Lợi' } } });
  expect(form().shown).toMatchObject([{ reason: 'Không rõ số nhà' }]);
  await press();
  expect(onSubmitted).toHaveBeenCalledTimes(1);
  expect(dossier.sentRevisions()).toEqual([7, 8]);
});

test('a photo is uploaded while the driver uses another app, and the form closes when they are back', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(UPLOAD, { afterMs: 20_000, data: { url: '/uploads/new.jpg' } });
  const { takePhoto, press, form, onSubmitted } = await openForm(dossier.view(), ['document:licenseFront']);
  await takePhoto();
  await appIs('background');
  await press();
  expect(dossier.view().fields[2].value).toEqual(['/uploads/new.jpg']);
  expect(onSubmitted).not.toHaveBeenCalled();
  expect(form().locked).toBe(true);
  await appIs('active');
  expect(onSubmitted).toHaveBeenCalledTimes(1);
});

test('a failed upload is reported after each press', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(UPLOAD, 'lost');
  const { takePhoto, press, form } = await openForm(dossier.view(), ['document:licenseFront']);
  await takePhoto();
  for (const _press of [1, 2]) {
    await press();
    expect(form()).toMatchObject({ busy: null, error: 'Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.' });
    await act(async () => form().clearError());
  }
  expect(dossier.sentRevisions()).toEqual([]);
});

test('an upload that returns no path has failed, and an uploaded photo is not uploaded again', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(
    UPLOAD,
    { data: { url: 'https://example.com/new.jpg' } },
    { data: { url: '/uploads/new.jpg' } },
  );
  dossier.server.answer(SEND, { status: 422, data: { error: 'Ảnh quá mờ.' } }, ({ body }) => dossier.save(body));
  const { takePhoto, press, form, onSubmitted } = await openForm(dossier.view(), ['document:licenseFront']);
  await takePhoto();
  await press();
  expect(form().error).toBe(UNSENT);
  expect(dossier.sentRevisions()).toEqual([]);
  await press();
  expect(form().error).toBe('Ảnh quá mờ.');
  await press();
  expect(onSubmitted).toHaveBeenCalledTimes(1);
  expect(dossier.server.calls().filter((call) => call === UPLOAD)).toHaveLength(2);
});

test('a refused photo that the driver leaves as it is goes out together with a correction', async () => {
  const dossier = dossierOnServer();
  dossier.review('address', { status: 'REJECTED', submitted: true });
  dossier.review('document:licenseFront', { status: 'REJECTED', submitted: true });
  const { type, press, onSubmitted } = await openForm(dossier.view(), ['address', 'document:licenseFront'], true);
  await type('address', '2 Lê Lợi');
  await press();
  expect(onSubmitted).toHaveBeenCalledTimes(1);
  expect(dossier.view().fields).toMatchObject([{ status: 'SUBMITTED' }, {}, { status: 'SUBMITTED' }, {}]);
});

test('errors are shown at their fields, and checked again after each entry', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, { status: 400, data: { fieldErrors: { temporaryAddress: 'Không có địa chỉ này.' } } });
  const { type, press, form } = await openForm(dossier.view(), ['address', 'temporaryAddress']);
  await type('address', '2 Lê Lợi');
  await press();
  expect(form()).toMatchObject({
    error: '• Không có địa chỉ này.',
    fieldErrors: { temporaryAddress: 'Không có địa chỉ này.' },
    scrollRequest: { target: 'temporaryAddress', requestId: 1 },
  });
  await type('address', '2');
  expect(form().fieldErrors).toEqual({ address: 'address cần từ 5 đến 300 ký tự.' });
});

test('a driver who has left the form gets an alert that nothing was sent', async () => {
  const dossier = dossierOnServer();
  dossier.server.answer(SEND, { afterMs: 5_000, status: 403, data: { error: 'Hồ sơ đã khoá.' } });
  const { type, form, unmount } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  await act(async () => void form().save());
  await unmount();
  await later(10_000);
  expect(shownAlert()?.message).toBe('Hồ sơ đã khoá.');
});

test('if a send ends while another page covers the form, the form closes when the driver returns', async () => {
  const dossier = dossierOnServer();
  const { type, press, form, onSubmitted } = await openForm(dossier.view(), ['address']);
  await type('address', '2 Lê Lợi');
  dossier.server.answer(SEND, ({ body }) => ({ ...(dossier.save(body) as object), afterMs: 5_000 }));
  await act(async () => void form().save());
  await leaveScreen();
  await later(10_000);
  expect(onSubmitted).not.toHaveBeenCalled();
  await returnToScreen();
  expect(onSubmitted).toHaveBeenCalledTimes(1);
  await press();
});

describe('the phone ends the app while the camera is open', () => {
  const FOLDER = `${cacheFolder}ImageManipulator/`;
  const photoOf = (name: string) => ({ uri: FOLDER + name, width: 4_000, height: 3_000 });
  const profile = { id: 'driver-1', role: 'driver', phone: '0907654321' } as const;
  const keys = ['address', vehicle.key];

  /** Types, takes a first photo and is about to take the second one. */
  async function endApp(view: DriverOnboardingView) {
    await deleteEarlierPhotos();
    useAuthStore.setState({ profile });
    const { form, type, unmount } = await openForm(view, keys);
    await type('address', '2 Lê Lợi');
    testDevice.set('photo', photoOf('front.jpg'));
    await act(async () => void form().capture(vehicle, 0));
    await later(1_000);
    await makeFolder(FOLDER);
    await writeText(`${FOLDER}front.jpg#jpeg`, 'a photo');

    testDevice.set('camera', 'hang');
    await act(async () => void form().capture(vehicle, 3));
    await later(1_000);
    await unmount();
    testDevice.set('photoTakenBefore', photoOf('left.jpg'));
  }

  const reopen = async (view: DriverOnboardingView) => {
    const { form, unmount } = await openForm(view, keys);
    await later(1_000);
    const entered = [form().draft.values.address, form().draft.photos[vehicle.key].map(({ display }) => display)];
    await unmount();
    return { entered, changed: form().changedKeys };
  };

  const stored = ['1 Lê Lợi', ['', '', '', '']];
  const withPhotos = (...photos: string[]) => ['2 Lê Lợi', photos.map((name) => name && `${FOLDER}${name}#jpeg`)];

  test('the form has all entries when it opens again, with the new photo in its place', async () => {
    const dossier = dossierOnServer();
    await endApp(dossier.view());
    dossier.review('document:licenseFront', { status: 'REJECTED' }); // on another page
    expect(await reopen(dossier.view())).toEqual({
      entered: withPhotos('front.jpg', '', '', 'left.jpg'),
      changed: keys,
    });
    expect((await reopen(dossier.view())).entered).toEqual(stored); // the driver has left the form, so nothing is kept
  });

  test('the place of a photo that the phone has deleted is free', async () => {
    const dossier = dossierOnServer();
    await endApp(dossier.view());
    await deleteFile(FOLDER);
    expect((await reopen(dossier.view())).entered).toEqual(withPhotos('', '', '', 'left.jpg'));
  });

  test('if an operator has decided on one field, the entries of the others are kept', async () => {
    const dossier = dossierOnServer();
    await endApp(dossier.view());
    dossier.review('address', { status: 'REJECTED' });
    const [address] = stored;
    const [, photos] = withPhotos('front.jpg', '', '', 'left.jpg');
    expect(await reopen(dossier.view())).toEqual({ entered: [address, photos], changed: [vehicle.key] });

    await endApp(dossier.view());
    dossier.review(vehicle.key, { status: 'REJECTED' });
    expect(await reopen(dossier.view())).toEqual({ entered: ['2 Lê Lợi', ['', '', '', '']], changed: ['address'] });
  });

  test('if the driver does not return within an hour, a later start of the app deletes the photo', async () => {
    const taken = `${cacheFolder}ImagePicker/`;
    await endApp(dossierOnServer().view());
    await makeFolder(taken);
    await writeText(`${taken}left.jpg`, 'an identity card');
    await forgetOldCameraDraft();
    expect((await fileInfo(taken)).exists).toBe(true);
    jest.setSystemTime(Date.now() + 3_600_000);
    await forgetOldCameraDraft();
    expect((await fileInfo(taken)).exists).toBe(false);
  });

  test('a sign-out deletes the photos of documents from the phone', async () => {
    const taken = `${cacheFolder}ImagePicker/`;
    await makeFolder(taken);
    await writeText(`${taken}card.jpg`, 'an identity card');
    const leaving = useAuthStore.getState().signOut({ force: true });
    await later(30_000);
    await leaving;
    expect((await fileInfo(taken)).exists).toBe(false);
  });

  test.each<[string, (dossier: ReturnType<typeof dossierOnServer>) => unknown]>([
    ['another account', () => useAuthStore.setState({ profile: { ...profile, id: 'driver-2' } })],
    ['an hour has passed', () => jest.setSystemTime(Date.now() + 3_600_000)],
    ['the driver has signed out', () => useAuthStore.getState().signOut({ force: true })],
    ['another photo was taken since', () => launchKycCamera({ purpose: 'chat' })],
  ])('the entries do not come back: %s', async (_, happen) => {
    const dossier = dossierOnServer();
    await endApp(dossier.view());
    testDevice.set('camera', undefined);
    const done = happen(dossier);
    await later(30_000);
    await done;
    useAuthStore.setState(({ profile: now }) => ({ token: 'token', role: 'driver', profile: now ?? profile }));
    expect((await reopen(dossier.view())).entered).toEqual(stored);
  });
});

test('typing into another field does not change the props of the photo fields', async () => {
  const { type, form } = await openForm(dossierOnServer().view(), ['address', 'document:licenseFront']);
  const drawnFrom = () => {
    const { shown, draft, capture, removePhoto, fieldErrors } = form();
    return [shown[1], draft.photos[licence.key], capture, removePhoto, fieldErrors[licence.key]];
  };
  const before = drawnFrom();
  await type('address', '2 Lê Lợi');
  expect(form().draft.values.address).toBe('2 Lê Lợi');
  for (const [index, value] of drawnFrom().entries()) expect(value).toBe(before[index]);
});
