/*
 * Renders the guidance for document photos against a scripted server and checks where its samples
 * come from. Some are bundled with the app and need no request; others are fetched for the vehicle
 * category and may fail or be missing. The tests count the requests as well as the tiles, because
 * a needless request would not show on the screen.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { aField } from '../fields/testDossier';
import { DriverDossierGuidance } from './DriverDossierGuidance';

const CAR_SAMPLES = 'GET /drivers/me/onboarding/document-samples/car';
const license = [aField('document:licenseFront'), aField('licenseClass')];
const answer = {
  documents: [{ documentKey: 'licenseFront', images: [{ id: 'front 1', label: 'Bằng lái mặt trước' }] }],
};

beforeEach(() => {
  // Fake timers must be in place before rendering, since a timer that is already running would
  // stay a real one.
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver' });
});

const show = (guidance: React.ReactElement) => render(<OnScreen>{guidance}</OnScreen>);
/**
 * Finds the tiles by the start of their label. The query gives an empty list, not an error, when
 * there are none.
 */
const sampleNames = () =>
  screen.queryAllByRole('button', { name: /^Phóng to mẫu/ }).map((tile) => tile.props['aria-label']);

test('samples that come with the app are shown without a request', async () => {
  const server = scriptServer({});
  await show(
    <>
      <DriverDossierGuidance groupId="bank" category="bike" />
      <DriverDossierGuidance
        groupId="identity"
        category="car"
        bundledDocumentKeys={['cccdFront', 'cccdBack', 'gone']}
      />
    </>,
  );
  await later(100);
  // Both guidances are on one screen, so this counts their samples together.
  expect(sampleNames()).toHaveLength(3);
  expect(server.calls()).toEqual([]);
});

test('samples that could not be loaded can be requested again, and open large', async () => {
  // The answers are used in turn: the first request fails with 503, and the one after the press
  // succeeds.
  const server = scriptServer({ [CAR_SAMPLES]: [{ status: 503 }, { data: answer }] });
  await show(<DriverDossierGuidance groupId="license" category="car" fields={license} />);
  await later(100);
  await fireEvent.press(screen.getByText('Thử tải lại ảnh mẫu'));
  await later(100);
  // Exactly two calls show that the failed request was repeated by the press and not on its own as
  // well.
  expect(server.calls()).toEqual([CAR_SAMPLES, CAR_SAMPLES]);
  await fireEvent.press(screen.getByLabelText('Phóng to mẫu Bằng lái mặt trước'));
  expect(screen.getByLabelText('Đóng ảnh')).toBeTruthy();

  // `setState` merges, so the role stays "driver" and just the token and the profile change. An
  // enlarged picture must not stay open for the next account.
  await act(async () => useAuthStore.setState({ token: 'next', profile: { id: 'next' } as never })); // somebody else has signed in
  expect(screen.queryByLabelText('Đóng ảnh')).toBeNull();
});

test('no error is shown if the server has no samples of these documents', async () => {
  // The request succeeds, but its sole document is `healthCert`, which is not among the licence
  // fields. That must read as having no samples, not as a failed load.
  scriptServer({
    [CAR_SAMPLES]: { data: { documents: [{ documentKey: 'healthCert', images: [{ id: 'a', label: 'A' }] }] } },
  });
  await show(<DriverDossierGuidance groupId="license" category="car" fields={license} />);
  await later(100);
  expect(screen.getByText('Chưa có ảnh mẫu.')).toBeTruthy();
});
