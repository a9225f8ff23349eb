/*
 * Tests the dossier form as the driver sees it, through labels, buttons and images. `openForm`
 * builds a dossier from the given fields, draws it on a `Page` that keeps it in state, and moves
 * the fake clock on before the test goes on. Each test picks fields whose key, status or value
 * leads to the behaviour it checks.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { render, screen, userEvent } from '@testing-library/react-native';
import { type ComponentProps, useState } from 'react';
import { later, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { DriverOnboardingEditForm } from './DriverOnboardingEditForm';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver' });
});

type FormProps = Partial<ComponentProps<typeof DriverOnboardingEditForm>>;

/** A form on a page that holds the dossier. */
function Page({ dossier, ...form }: FormProps & { dossier: DriverOnboardingView }) {
  // The `dossier` prop is only the starting value; later ones come from the form's own callbacks.
  const [view, setView] = useState(dossier);
  const { fields } = view;
  return (
    <DriverOnboardingEditForm
      view={view}
      field={fields[0]}
      fields={fields}
      onSubmitted={setView}
      onReloaded={setView}
      onBack={() => {}}
      {...form}
    />
  );
}

async function openForm(fields: DossierField[], form: FormProps = {}) {
  await render(<Page dossier={aDossier(fields)} {...form} />, { wrapper: OnScreen });
  await later(100);
}

const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
const button = (name: string) => screen.getByRole('button', { name });

test('typing into another field does not render the photos again', async () => {
  const photos = ['licenseFront', 'licenseBack'].map((key) => aField(`document:${key}`));
  await openForm([aField('address', { label: 'Địa chỉ' }), ...photos], { registrationSection: 'license' });
  // Collects the source objects themselves, in the order in which the images are drawn.
  const drawn = () => screen.container.queryAll(({ type }) => type === 'Image').map(({ props }) => props.source);
  const before = drawn();
  // Without this, the loop below would pass even if no image were drawn.
  expect(before.length).toBeGreaterThanOrEqual(2);
  await user.type(screen.getByLabelText('Địa chỉ'), ' 2');
  // The test field starts with the value "address 1", to which " 2" is added.
  expect(screen.getByLabelText('Địa chỉ').props.value).toBe('address 1 2');
  // `toBe` compares identity, so a new source object with the same content would fail. That is how
  // a repeated render of the photos is noticed.
  for (const [index, source] of drawn().entries()) expect(source).toBe(before[index]);
});

test('the models depend on the brand, however it is written', async () => {
  // The model comes before its brand, which shows that the brand is found by its key and not by
  // its position.
  const vehicle = (brand: string) => [
    aField('vehicleModel', { label: 'Dòng xe', value: '', status: 'REJECTED' }),
    aField('vehicleBrand', { label: 'Hãng xe', value: brand, status: 'REJECTED' }),
  ];
  await openForm(vehicle(''));
  expect(button('Dòng xe: Chọn hãng xe trước')).toBeDisabled();
  // The next form must start afresh: a mounted `Page` would keep its first dossier and ignore
  // another.
  await screen.unmount();

  // The brand in capitals must still lead to its models, such as Vios.
  await openForm(vehicle('TOYOTA'));
  await user.press(button('Dòng xe: Chọn dòng xe'));
  await user.press(button('Vios'));
  expect(button('Dòng xe: Vios')).toBeTruthy();
});

test('a driver who does not own the vehicle is asked to prove that they may use it', async () => {
  const options = [
    { value: 'OWNER', label: 'Xe chính chủ' },
    { value: 'NON_OWNER', label: 'Xe không chính chủ' },
  ];
  // The dossier holds only this choice. The document that proves the right of use is not among its
  // fields and appears because of the answer.
  const status = aField('vehicleDocumentStatus', { input: 'choice', options, value: 'OWNER', status: 'REJECTED' });
  await openForm([status], { registrationSection: 'ownership' });
  await user.press(screen.getByRole('radio', { name: 'Xe không chính chủ' }));
  await user.press(button('Chụp Chứng minh · ảnh 1'));
  await later(1_000);
  expect(button('Xem Chứng minh · ảnh 1')).toBeTruthy();
  // Going back to the first answer hides the document, although a photo has been taken for it.
  await user.press(screen.getByRole('radio', { name: 'Xe chính chủ' }));
  expect(screen.queryByText('Chứng minh', { exact: false })).toBeNull();
});

test('a portrait that waits for review can only be looked at', async () => {
  const portrait = aField('document:portraitWaist', { status: 'SUBMITTED' });
  await openForm([portrait]);
  expect(screen.queryByText('Hướng dẫn:')).toBeNull();
  expect(screen.queryByRole('button', { name: /^Xóa/ })).toBeNull();
  expect(button('Gửi duyệt')).toBeDisabled();
});

test('a set with more photos than allowed today can only be replaced as a whole', async () => {
  // Eight photos are more than this document may have now, which makes the set an old one.
  const value = Array.from({ length: 8 }, (_, index) => `/uploads/${index}.jpg`);
  await openForm([aField('document:vehicleInspectionCert', { documentKey: 'vehicleInspectionCert', value })]);
  expect(screen.queryByRole('button', { name: /^Xóa/ })).toBeNull();
  await user.press(button('Thay bộ ảnh'));
  await later(1_000);
  // One view button means that the new photo took the place of all eight and was not added to
  // them.
  expect(screen.queryAllByRole('button', { name: /^Xem/ })).toHaveLength(1);
  expect(screen.queryByRole('button', { name: 'Thay bộ ảnh' })).toBeNull();
});

test('number fields accept pasted digits with spaces, and the reason of a refusal is shown at its field', async () => {
  const reason = 'Số không khớp với ảnh.';
  await openForm([
    aField('idNumber', { label: 'Số CCCD', value: '', maxLength: 12, status: 'REJECTED', reason }),
    anEmptyField('address'),
  ]);
  expect(screen.getByText(reason)).toBeTruthy();
  // The pasted text has 15 characters and the limit is 12. The spaces must go before the limit
  // applies: cut first, only the nine digits 079090001 would remain.
  await user.paste(screen.getByLabelText('Số CCCD'), '079 090 001 234');
  expect(screen.getByLabelText('Số CCCD').props.value).toBe('079090001234');
});
