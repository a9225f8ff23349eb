import { expect, test } from '@jest/globals';
import { readDriverOnboardingView, UnreadableDossier } from './dossierReader';
import { aDossier, aField } from './testDossier';

const sent = (view: object) => JSON.parse(JSON.stringify(view)) as unknown;

test('a dossier is read as it was sent, including fields that this app does not know', () => {
  const view = { ...aDossier([aField('fullName'), aField('document:cccdFront')]), newerField: { a: 1 } };
  expect(readDriverOnboardingView(sent(view))).toEqual(view);
});

test('an unreadable value does not affect the rest of the dossier', () => {
  const odd = {
    ...aField('document:carVehiclePhotos'),
    label: 7,
    value: ['/uploads/front.jpg', null, '/uploads/left.jpg'],
    options: [{ value: 6 }, 'four', { label: 'no value' }],
    reason: {},
    editable: 'yes',
    cancelFieldKeys: 'bankName',
  };
  const view = { ...aDossier([]), vehicleCategory: 'boat', phoneVerified: 1, fields: [odd] };
  expect(readDriverOnboardingView(view)).toMatchObject({
    vehicleCategory: 'bike',
    phoneVerified: false,
    fields: [
      {
        label: '7',
        value: ['/uploads/front.jpg', '', '/uploads/left.jpg'], // the left side stays the third photo
        options: [{ value: '6', label: '6' }],
        reason: null,
        editable: false,
        cancelFieldKeys: null,
      },
    ],
  });
});

test.each([
  ['nothing', null],
  ['an error page', '<html>'],
  ['no fields', { ...aDossier([]), fields: undefined }],
  ['no application', { ...aDossier([]), applicationId: '' }],
  ['an unreadable revision', { ...aDossier([]), revision: 'seven' }],
  ['a field without fingerprint', aDossier([aField('email'), { ...aField('phone'), fingerprint: undefined as never }])],
  ['an unknown status', aDossier([aField('email', { status: 'LOST' as never })])],
])('%s is no dossier', (_, answer) => {
  expect(() => readDriverOnboardingView(answer)).toThrow(UnreadableDossier);
});
