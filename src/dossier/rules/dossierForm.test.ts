import { beforeEach, describe, expect, jest, test } from '@jest/globals';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { isEntryClosed } from './changedElsewhere';
import {
  dossierEntries,
  moveDossierForm,
  resumeDossierForm,
  sectionRules,
  shownDossierForm,
  startDossierForm,
} from './dossierForm';
import { noteUploadedPhoto, putFormPhoto, removeFormPhoto, typeIntoForm } from './dossierFormEdits';
import { changedFormKeys, type DossierForm, formSubmissionKeys, shownFormFields } from './dossierFormFields';
import { dossierFormChanges, validateDossierForm } from './dossierFormValidation';

beforeEach(() => {
  jest.useFakeTimers({ now: new Date('2026-03-10T02:00:00Z') });
});

type Kind = { scope?: 'field' | 'section'; resubmitOnly?: boolean };
const open = (fields: DossierField[], kind: Kind = {}, view: Partial<DriverOnboardingView> = {}) =>
  startDossierForm(aDossier(fields, view), fields, { scope: 'field', resubmitOnly: false, ...kind });
const photosOf = (form: DossierForm, key: string) => form.draft.photos[key].map((slot) => slot.value);
const sent = (form: DossierForm) => Object.fromEntries(dossierFormChanges(form).map((c) => [c.fieldKey, c.value]));
const shown = (form: DossierForm, key: string) => shownFormFields(form).find((field) => field.key === key);

describe('what a form begins with', () => {
  test('a day is written as drivers write it, and a photo shows the file that the phone has stored', () => {
    const card = aField('document:licenseFront', { value: ['/uploads/a.jpg'], imageUrls: ['file:///a.jpg'] });
    const { draft } = open([aField('dateOfBirth', { input: 'date', value: '1990-07-04' }), card]);
    expect(draft.values.dateOfBirth).toBe('04/07/1990');
    expect(draft.photos[card.key]).toEqual([{ value: '/uploads/a.jpg', display: 'file:///a.jpg' }]);
  });

  test('a refused text can be sent again unchanged; a form that replaces it begins with the approved text', () => {
    const address = aField('address', {
      status: 'REJECTED',
      value: '1 Lê Lợi',
      hasApprovedValue: true,
      approvedValue: '2 Lê Lợi',
    });
    const again = open([address], { resubmitOnly: true });
    expect(formSubmissionKeys(again)).toEqual(['address']);
    expect(sent(again)).toEqual({ address: '1 Lê Lợi' });
    expect(open([address]).draft.values.address).toBe('2 Lê Lợi');
  });

  test('a form for refused fields changes no others, and requires no others', () => {
    const form = open(
      [
        aField('vehicleBrand', { status: 'REJECTED', group: 'vehicle' }),
        anEmptyField('vehicleModel', { group: 'vehicle' }),
      ],
      { scope: 'section', resubmitOnly: true },
    );
    expect(typeIntoForm(form, 'vehicleModel', 'Vision')).toBe(form);
    expect(sent(typeIntoForm(form, 'vehicleBrand', 'Honda'))).toEqual({ vehicleBrand: 'Honda' });
  });
});

describe('the identity card', () => {
  const stored = '079090000001';
  const card = () => [
    aField('idNumber', { value: stored, editEnabled: true }),
    aField('personalTaxCode', { value: stored }),
    aField('document:cccdFront'),
    aField('document:cccdBack'),
  ];
  const front = 'document:cccdFront';
  const back = 'document:cccdBack';

  test('a new number requires photos of the new card, and changes the tax code', () => {
    let form = typeIntoForm(open(card(), { scope: 'section' }), 'idNumber', '079090000002');
    expect(form.draft.values.personalTaxCode).toBe('079090000002');
    expect(photosOf(form, front)).toEqual(['']);
    expect(validateDossierForm(form, formSubmissionKeys(form))).toMatchObject({ [front]: expect.any(String) });

    form = putFormPhoto(putFormPhoto(form, front, 'file:///f.jpg'), back, 'file:///b.jpg');
    expect(sent(form)).toEqual({
      idNumber: '079090000002',
      personalTaxCode: '079090000002',
      [front]: ['file:///f.jpg'],
      [back]: ['file:///b.jpg'],
    });
  });

  test('new photos survive a typing error in the number, and the stored ones come back with the stored number', () => {
    let form = typeIntoForm(open(card(), { scope: 'section' }), 'idNumber', '079090000003');
    form = putFormPhoto(form, front, 'file:///f.jpg');
    form = typeIntoForm(form, 'idNumber', '079090000002');
    expect(photosOf(form, front)).toEqual(['file:///f.jpg']);
    form = typeIntoForm(form, 'idNumber', stored);
    expect(photosOf(form, front)).toEqual(['/uploads/cccdFront.jpg']);
    expect(formSubmissionKeys(form)).toEqual([]);
  });

  test('after a restart the entries come back field by field, and a new number still requires photos of its card', () => {
    let form = typeIntoForm(open(card(), { scope: 'section' }), 'idNumber', '079090000002');
    form = putFormPhoto(putFormPhoto(form, front, 'file:///f.jpg'), back, 'file:///b.jpg');
    const resumed = (changedKey: string) => {
      const next = resumeDossierForm(
        open(card(), { scope: 'section' }),
        dossierEntries(form),
        (key) => key !== changedKey,
      );
      return [
        next.draft.values.idNumber,
        next.draft.values.personalTaxCode,
        photosOf(next, front),
        photosOf(next, back),
      ];
    };
    expect(resumed(front)).toEqual(['079090000002', '079090000002', [''], ['file:///b.jpg']]);
    expect(resumed('idNumber').slice(0, 2)).toEqual([stored, stored]);
  });

  test('a number with eleven digits gives no tax code, and only photos that were never taken are missing', () => {
    const errorsOf = (fields: DossierField[]) => {
      const form = typeIntoForm(open(fields, { scope: 'section' }), 'idNumber', '07909000002');
      expect(form.draft.values.personalTaxCode).toBe('');
      return validateDossierForm(form, formSubmissionKeys(form));
    };
    const idNumber = 'Số CCCD cần đủ 12 chữ số để dùng làm mã số thuế.';
    expect(errorsOf(card())).toEqual({ idNumber });
    const missing = { [front]: expect.any(String), [back]: expect.any(String) };
    expect(errorsOf(card().map(({ key }) => anEmptyField(key)))).toEqual({ idNumber, ...missing });
  });

  test('in the first entry the tax code comes from the number that the registration brought', () => {
    const waiting = { status: 'SUBMITTED' } as const;
    const fields = [
      aField('idNumber', { value: stored, ...waiting }),
      anEmptyField('personalTaxCode'),
      anEmptyField(front),
      anEmptyField(back),
      anEmptyField('address'),
    ];
    let form = open(fields, { scope: 'section' }, { initialDossierSections: { identity: 'entry' } });
    form = putFormPhoto(putFormPhoto(form, front, 'file:///f.jpg'), back, 'file:///b.jpg');
    expect(() => sent(form)).toThrow('Bổ sung address.');
    expect(Object.keys(sent(typeIntoForm(form, 'address', '12 Lê Lợi, Quận 1')))).toEqual([
      'personalTaxCode',
      front,
      back,
      'address',
    ]);
  });
});

test.each([
  ['Honda', 'Wave Alpha', 'Yamaha', ''],
  ['Honda', 'Wave Alpha', 'HONDA', 'Wave Alpha'],
  ['Honda', 'Xe độ', 'Yamaha', 'Xe độ'],
])('if the brand of a %s "%s" is changed to %s, the model is "%s"', (brand, model, next, kept) => {
  const fields = ['vehicleBrand', 'vehicleModel'].map((key) => anEmptyField(key, { group: 'vehicle' }));
  let form = open(fields, { scope: 'section' }, { vehicleCategory: 'bike' });
  form = typeIntoForm(typeIntoForm(form, 'vehicleBrand', brand), 'vehicleModel', model);
  expect(typeIntoForm(form, 'vehicleBrand', next).draft.values.vehicleModel).toBe(kept);
});

test('a number plate is written in capitals', () => {
  const form = open([anEmptyField('licensePlate', { group: 'vehicle' })]);
  expect(sent(typeIntoForm(form, 'licensePlate', '59x3-678.90'))).toEqual({ licensePlate: '59X3-678.90' });
  expect(sent(typeIntoForm(form, 'licensePlate', '59-mdd1 123.45'))).toEqual({ licensePlate: '59-MĐ1 123.45' });
});

test('a driver who is not the owner of the vehicle must prove that they may use it', () => {
  const options = ['OWNER', 'NON_OWNER'].map((value) => ({ value, label: value }));
  const status = aField('vehicleDocumentStatus', { group: 'vehicle', value: 'OWNER', options, editEnabled: true });
  const proof = 'document:vehicleUsageRights';
  let form = open([status], { scope: 'section' }, { dependentFieldFingerprints: { [proof]: 'proof@1' } });
  form = typeIntoForm(form, status.key, 'NON_OWNER');
  expect(shown(form, proof)).toMatchObject({ label: 'Chứng minh', fingerprint: 'proof@1' });
  expect(() => sent(form)).toThrow('Bổ sung đủ ảnh chứng minh.');

  form = putFormPhoto(form, proof, 'file:///p.jpg');
  expect(sent(form)).toEqual({ [status.key]: 'NON_OWNER', [proof]: ['file:///p.jpg'] });
  form = typeIntoForm(form, status.key, 'OWNER');
  expect(shown(form, proof)).toBeUndefined();
  expect(changedFormKeys(form)).toEqual([]);
});

describe('photos', () => {
  const sides = aField('document:bikeVehiclePhotos', {
    value: ['/uploads/1', '/uploads/2', '/uploads/3', '/uploads/4'],
    editEnabled: true,
  });

  test('each side of a vehicle keeps its place', () => {
    let form = removeFormPhoto(open([sides]), sides.key, 1);
    expect(photosOf(form, sides.key)).toEqual(['/uploads/1', '', '/uploads/3', '/uploads/4']);
    form = putFormPhoto(form, sides.key, 'file:///new.jpg');
    expect(photosOf(form, sides.key)).toEqual(['/uploads/1', 'file:///new.jpg', '/uploads/3', '/uploads/4']);
    expect(putFormPhoto(form, sides.key, 'file:///fifth.jpg')).toBe(form);
  });

  test('a set with more photos than allowed today can only be replaced as a whole', () => {
    const old = aField('document:vehicleInspectionCert', {
      value: Array.from({ length: 8 }, (_, i) => `/uploads/${i}`),
    });
    const form = open([old]);
    expect(removeFormPhoto(form, old.key, 0)).toBe(form);
    expect(putFormPhoto(form, old.key, 'file:///a.jpg', 0)).toBe(form);
    expect(sent(putFormPhoto(form, old.key, 'file:///a.jpg', 0, true))).toEqual({ [old.key]: ['file:///a.jpg'] });
  });

  test('an uploaded photo is sent by its path, and still shown from the phone', () => {
    const form = putFormPhoto(open([aField('document:licenseFront')]), 'document:licenseFront', 'file:///a.jpg', 0);
    const { draft } = noteUploadedPhoto(form, 'file:///a.jpg', '/uploads/a.jpg');
    expect(draft.photos['document:licenseFront']).toEqual([{ value: '/uploads/a.jpg', display: 'file:///a.jpg' }]);
  });
});

test('a newer dossier keeps the entries, and updates what the driver has not changed', () => {
  const fields = [aField('address', { value: '1 Lê Lợi' }), aField('temporaryAddress', { value: '2 Lê Lợi' })];
  let form = typeIntoForm(open(fields), 'address', '3 Lê Lợi');
  form = typeIntoForm(typeIntoForm(form, 'temporaryAddress', '4 Lê Lợi'), 'temporaryAddress', '2 Lê Lợi');
  const decided = [
    { ...fields[0], status: 'REJECTED', reason: 'Sai địa chỉ', fingerprint: 'address@2' } as const,
    { ...fields[1], value: '5 Lê Lợi' },
  ];
  form = moveDossierForm(form, aDossier(decided, { revision: 8 }));
  expect(form.draft.values).toEqual({ address: '3 Lê Lợi', temporaryAddress: '5 Lê Lợi' });
  expect(shown(form, 'address')).toMatchObject({ reason: 'Sai địa chỉ' });
  expect(dossierFormChanges(form)).toEqual([{ fieldKey: 'address', fingerprint: 'address@2', value: '3 Lê Lợi' }]);
});

describe('an operator decides on a field that the driver is changing', () => {
  const closed = { status: 'SUBMITTED', editable: false } as const;

  test('the field shows the stored value, and the entry comes back after a refusal', () => {
    const fields = [aField('address', { value: '1 Lê Lợi' }), aField('temporaryAddress')];
    const form = typeIntoForm(open(fields, { scope: 'section' }), 'address', '3 Lê Lợi');
    const elsewhere = { ...fields[0], value: '2 Lê Lợi', ...closed };
    const after = moveDossierForm(form, aDossier([elsewhere, fields[1]], { revision: 8 }));
    expect(isEntryClosed(sectionRules, form, after)).toBe(true);
    expect(shownDossierForm(after).draft.values.address).toBe('2 Lê Lợi');
    expect(changedFormKeys(shownDossierForm(after))).toEqual([]);

    const refused = moveDossierForm(after, aDossier([{ ...elsewhere, status: 'REJECTED', editable: true }, fields[1]]));
    expect(isEntryClosed(sectionRules, after, refused)).toBe(false);
    expect(shownDossierForm(refused).draft.values.address).toBe('3 Lê Lợi');
  });

  test('if the identity number is closed, the tax code and the photos are the stored ones again', () => {
    const stored = '079090000001';
    const card = ['document:cccdFront', 'document:cccdBack'].map((key) => aField(key));
    const number = aField('idNumber', { value: stored, editEnabled: true });
    const others = [aField('personalTaxCode', { value: stored }), ...card];
    const form = typeIntoForm(open([number, ...others], { scope: 'section' }), 'idNumber', '079090000002');
    const after = moveDossierForm(form, aDossier([{ ...number, ...closed }, ...others], { revision: 8 }));
    const seen = shownDossierForm(after);
    expect(seen.draft.values).toMatchObject({ idNumber: stored, personalTaxCode: stored });
    expect(photosOf(seen, 'document:cccdFront')).toEqual(['/uploads/cccdFront.jpg']);
    expect(sent(seen)).toEqual({});
  });
});
