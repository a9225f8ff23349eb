import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { type ProviderAnswer, scriptProvider } from '@/maps/places/scriptedProvider';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';

const SAVE = 'PATCH /drivers/me/destination';
const found = (...labels: string[]): ProviderAnswer => ({
  body: { predictions: labels.map((description) => ({ description, place_id: `id ${description}` })) },
});
const PLACE: ProviderAnswer = { body: { result: { geometry: { location: { lat: 10.8, lng: 106.7 } } } } };

const { script, requests } = scriptProvider({});

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver' });
  requests.length = 0;
  Object.assign(script, { AutoComplete: found(), Detail: PLACE });
});

async function open() {
  const { DriverDestinationScreen } = await import('./DriverDestinationScreen');
  await openScreen('DriverDestination', DriverDestinationScreen);
}
const type = async (text: string) => {
  await fireEvent.changeText(screen.getByLabelText('Nhập địa chỉ muốn đến'), text);
  await later(450);
};
const canTurnOn = () => !screen.getByRole('button', { name: 'Bật điều hướng' }).props.accessibilityState?.disabled;

test('a chosen place can be turned on, until the driver types on', async () => {
  const server = scriptServer({ [SAVE]: [{ status: 409, data: { error: 'Chưa bật được.' } }, { data: {} }] });
  await open();
  await type(' a ');
  expect(requests).toHaveLength(0);
  script.AutoComplete = found('12 Lê Lợi', '12 Lê Lai');
  await type('12 le');
  await press('12 Lê Lợi');
  expect([canTurnOn(), requests.length]).toEqual([true, 2]); // its name is not searched for again
  await type('12 Lê Lợi 5');
  expect(canTurnOn()).toBe(false);

  await press('12 Lê Lai');
  await press('Bật điều hướng');
  expect(shownAlert()?.message).toBe('Chưa bật được.');
  await act(async () => pressAlert());
  await press('Bật điều hướng');
  const body = { enabled: true, lat: 10.8, lng: 106.7, address: '12 Lê Lai' };
  expect(server.requests.map((request) => request.body)).toEqual([body, body]);
});

test('of two searches the later one counts, even if the earlier one is answered last', async () => {
  let answerFirst = (_answer: ProviderAnswer) => {};
  scriptServer({});
  await open();
  script.AutoComplete = () => new Promise((answer) => (answerFirst = answer));
  await type('cho tan');
  script.AutoComplete = found('Chợ Tân Định');
  await type('cho tan dinh');
  answerFirst(found('Chợ Tân Bình'));
  await later(50);
  expect([screen.queryByText('Chợ Tân Bình'), screen.getByText('Chợ Tân Định')]).toEqual([null, expect.anything()]);
});

test('the driver reads when nothing is found, a search fails or a place has no position, and can try again', async () => {
  scriptServer({});
  await open();
  await type('xyz');
  expect(screen.getByText('Không tìm thấy địa chỉ. Hãy thử từ khóa khác.')).toBeTruthy();
  script.AutoComplete = { status: 500 };
  await type('cho lon');
  expect(screen.getByRole('alert')).toBeTruthy();
  script.AutoComplete = { body: { predictions: [{ description: 'Chợ Lớn' }] } }; // without an id it has no position
  await press('Thử lại');
  await later(450);
  await press('Chợ Lớn');
  expect(shownAlert()?.message).toBe('Vui lòng thử chọn lại địa chỉ này.');
  expect([canTurnOn(), screen.queryByText('Chợ Lớn')]).toEqual([false, expect.anything()]);
});
