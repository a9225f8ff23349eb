/*
 * These tests drive the dossier endpoints through HTTP, from a driver's first entries to approval,
 * correction and removal. driverWith bundles the calls of one signed-in driver: send reads the
 * current dossier and builds a valid change from it, and play acts as the operator who approves or
 * rejects. The tests then compare three views: the dossier, the driver's record and the private
 * profile. Values in the dossier may run ahead of the other two, because a change has to be
 * approved before it applies there. The order of the steps matters, since each saved change raises
 * the revision.
 */
import { serviceForTests } from '../testClient.ts';

/**
 * These two drivers exist from the start and already have approved values, unlike the one that
 * registered() creates.
 */
const BIKE = '0907654321';
const CAR = '0907654322';
const DOSSIER = '/drivers/me/onboarding';
/**
 * Needed for changes of the dossier: without this header, the service answers 400.
 */
const POLICY = { 'x-zuvo-document-photo-policy': '4' };

const service = serviceForTests();

type Values = Record<string, unknown>;

/** A driver, with functions that read the dossier, send changes, and play the operator. */
async function driverWith(phone: string, token: string) {
  // Returns the body without looking at the status, so a test of a refusal has to call
  // service.send itself.
  const read = async () => (await service.send('GET', `${DOSSIER}?includeLegacy=1`, undefined, token)).body;
  // Reads the dossier anew for each call and gives undefined if the field is not listed.
  const field = async (key: string) => (await read()).fields.find((one: { key: string }) => one.key === key);
  // Fetches revision and fingerprints right before sending, so these changes are never outdated.
  // Tests of outdated changes must build the body themselves.
  const send = async (values: Values, more: Values = {}) => {
    const { revision, fields, dependentFieldFingerprints = {} } = await read();
    const changes = Object.entries(values).map(([fieldKey, value]) => {
      // A field that is not listed yet, such as the consent of the owner, gets its fingerprint
      // from dependentFieldFingerprints. If it is unknown there too, the empty text leads to a
      // refusal by the service.
      const known = fields.find((one: { key: string }) => one.key === fieldKey);
      return { fieldKey, value, fingerprint: known?.fingerprint ?? dependentFieldFingerprints[fieldKey] ?? '' };
    });
    // The additions are spread last; they carry the section or the proof of an e-mail address.
    return service.send('PATCH', DOSSIER, { revision, changes, ...more }, token, POLICY);
  };
  // Without keys, a step such as verify is meant for whatever is waiting, not for one field.
  const play = (step: string, more: Values = {}) =>
    service.send('POST', `/__local/driver-dossiers/${phone}/play`, { as: 'operator', step, ...more });
  const record = async () => (await service.send('GET', '/drivers/me', undefined, token)).body;
  const privateProfile = async () => (await service.send('GET', '/me/private-profile', undefined, token)).body;
  return { token, read, field, send, play, record, privateProfile };
}

const signedIn = async (phone: string) => driverWith(phone, await service.signIn('driver', phone));

/**
 * Creates a driver whose dossier is at revision 1 and holds nothing but the data of the
 * registration.
 */
async function registered() {
  const phone = '0933333333';
  const vehicle = { vehicleType: 'BIKE', bikeVehicleClass: 'ELECTRIC', fuelType: 'ELECTRIC' };
  return driverWith(phone, await service.registerDriver(phone, vehicle));
}

/**
 * Uploads real pictures first, because a change accepts only paths of pictures that are stored.
 */
const photos = (token: string, count: number) =>
  Promise.all(Array.from({ length: count }, () => service.uploadPhoto(token)));

test('a new driver fills in section after section, and can work once everything is approved', async () => {
  const driver = await registered();
  // The sections are still in 'entry', and the fingerprint for the consent is given although its
  // field is not needed yet.
  expect(await driver.read()).toMatchObject({
    revision: 1,
    version: 2,
    vehicleCategory: 'bike',
    phoneVerified: true,
    initialDossierSections: { identity: 'entry', vehicle: 'entry', bank: 'entry' },
    dependentFieldFingerprints: { 'document:vehicleUsageRights': expect.any(String) },
  });
  // Data of the registration counts as submitted, but stays editable until its section is
  // complete.
  expect(await driver.field('fullName')).toMatchObject({ value: 'Phạm Văn Tài', submitted: true, editable: true });
  expect(await driver.record()).toMatchObject({ onboarding: { pending: true }, name: 'Phạm Văn Tài' });

  const one = () => photos(driver.token, 1);
  // The tax code equals the identity number given at the registration. Any other number would add
  // a second error to the expected one.
  const identity = { address: '1 Lê Duẩn, Hà Nội', personalTaxCode: '079090001234', 'document:cccdFront': await one() };
  // The back of the card is missing, so the whole section is refused and nothing of it is stored.
  // That is why the list below sends the same values again.
  const unfinished = await driver.send(identity, { section: 'identity' });
  expect(unfinished).toMatchObject({
    status: 400,
    body: { fieldErrors: { 'document:cccdBack': 'Bổ sung cccd mặt sau.' } },
  });
  // The order decides the revisions: identity leads from 1 to 2, license to 3 and vehicle to 4.
  // The refused attempt above does not count.
  const sections: [string, Values][] = [
    ['identity', { ...identity, 'document:cccdBack': await one() }],
    ['license', { 'document:licenseFront': await one(), 'document:licenseBack': await one() }],
    [
      'vehicle',
      {
        licensePlate: '29MĐ1-123.45',
        vehicleBrand: 'VinFast',
        vehicleModel: 'Evo',
        vehicleColor: 'Đỏ',
        manufactureYear: '2023',
        'document:bikeVehiclePhotos': await photos(driver.token, 4),
      },
    ],
    [
      'ownership',
      { vehicleDocumentStatus: 'OWNER', 'document:vehicleRegistrationCert': await photos(driver.token, 2) },
    ],
    ['insurance', { 'document:bikeCompulsoryCivilLiabilityInsurance': await one() }],
    [
      'bank',
      {
        bankName: 'ACB',
        bankAccount: '12345678',
        bankAccountHolder: 'PHAM VAN TAI',
        'document:bankAccountQr': await one(),
      },
    ],
  ];
  for (const [section, values] of sections) {
    const { status, body } = await driver.send(values, { section });
    // The name of the section stands on both sides, so that a failure shows which one it was.
    expect([section, status, body.initialDossierSections?.[section]]).toEqual([section, 200, 'pending']);
  }
  // Sent without naming a section: the service finds it from the field, and one photo completes
  // it.
  const portrait = await driver.send({ 'document:portraitWaist': await one() });
  expect(portrait.body.initialDossierSections.portrait).toBe('pending');
  // The year was sent as the text '2023' and comes back as a number. It belongs to the third saved
  // section, hence revision 4, and is locked during the review.
  expect(await driver.field('manufactureYear')).toMatchObject({ value: 2023, submittedRevision: 4, editable: false });
  // Nothing has been approved yet, so the account number must not show up in the profile.
  expect((await driver.privateProfile()).bankAccount).toBeNull();

  // Everything has been sent, so the driver is told to wait, not to add something.
  const waits = {
    canReceiveRides: false,
    profileNeedsSupplement: false,
    message: expect.stringContaining('chờ duyệt'),
  };
  expect(await driver.record()).toMatchObject({ onboarding: { pending: true }, eligibility: waits });
  // The rejection comes first, so that the following verify approves the rest and leaves this one
  // photo open.
  await driver.play('reject', { keys: ['document:licenseBack'], reason: 'Ảnh mờ.' });
  await driver.play('verify');
  // One rejected photo is enough to keep the driver from working, but now the driver has something
  // to supplement.
  expect(await driver.record()).toMatchObject({
    onboarding: { pending: true },
    eligibility: { canReceiveRides: false, profileNeedsSupplement: true },
    vehicleType: 'BIKE_ELECTRIC',
  });
  // A rejected field opens again for a new photo, and the reason of the operator is passed on.
  expect(await driver.field('document:licenseBack')).toMatchObject({
    status: 'REJECTED',
    reason: 'Ảnh mờ.',
    editable: true,
  });
  // The rest of the section need not be sent again, as its values are stored and approved.
  await driver.send({ 'document:licenseBack': await one() }, { section: 'license' });
  // Approves the last open photo and gives the date on which it expires.
  await driver.play('verify', { expiresAt: '2031-05-01' });
  expect(await driver.record()).toMatchObject({
    onboarding: { pending: false },
    licensePlate: '29MĐ1-123.45',
    registrationProfile: { vehicleBrand: 'VinFast', vehicleModel: 'Evo' },
    eligibility: { canReceiveRides: true },
  });
  // Only now do legal name and bank account reach the profile.
  expect(await driver.privateProfile()).toMatchObject({ legalName: 'Phạm Văn Tài', bankAccount: '12345678' });
});

test('changes of an outdated dossier are refused, and one wrong field refuses all of them', async () => {
  const driver = await signedIn(BIKE);
  // Kept whole, to show later that the refused changes have left no trace.
  const before = await driver.read();
  const { fingerprint } = await driver.field('address');
  // A correct change by default; each case replaces just the part that it wants to be wrong.
  const change = (more: Values) => ({
    revision: before.revision,
    changes: [{ fieldKey: 'address', fingerprint, value: '9 Hai Bà Trưng' }],
    ...more,
  });
  // Sends the body as it is, whereas driver.send would fill in the current revision and
  // fingerprint.
  const patch = (body: unknown, headers = POLICY) => service.send('PATCH', DOSSIER, body, driver.token, headers);
  // The change itself is correct; the missing header alone makes it fail.
  expect((await patch(change({}), {} as typeof POLICY)).status).toBe(400);
  // A revision that is too high is refused like one that is too low, since only the current one is
  // accepted.
  expect((await patch(change({ revision: before.revision + 1 }))).status).toBe(409);
  // The revision is right here, so the old fingerprint alone must cause the 409.
  expect((await patch(change({ changes: [{ fieldKey: 'address', fingerprint: 'old', value: 'x' }] }))).status).toBe(
    409,
  );

  // Each row holds the values, the additions and the one field that must be named. In the first
  // row the address is fine, but the contact has the driver's own number. Others have an account
  // number of 2 digits instead of 8 to 16, a path without a stored picture, two photos where one
  // is allowed, and a field of another section.
  const refused: [Values, Values, string][] = [
    [{ address: '9 Hai Bà Trưng', emergencyPhone: BIKE }, {}, 'emergencyPhone'],
    [{ emergencyPhone: '' }, {}, 'emergencyPhone'],
    [{ licensePlate: '59X3-999.99' }, {}, 'licensePlate'], // verified, and no operator allows a change
    [{ bankAccount: '12' }, {}, 'bankAccount'],
    [{ 'document:licenseFront': ['/uploads/documents/elsewhere.jpg'] }, {}, 'document:licenseFront'],
    [{ 'document:licenseFront': await photos(driver.token, 2) }, {}, 'document:licenseFront'],
    [{ bankName: 'ACB' }, { section: 'license' }, 'bankName'],
  ];
  for (const [values, more, key] of refused) {
    const { status, body } = await driver.send(values, more);
    // The list must hold exactly this key, so an error for a correct field would fail as well.
    expect([key, status, Object.keys(body.fieldErrors ?? {})]).toEqual([key, 400, [key]]);
  }
  // Equal in everything, including the revision: a refusal does not count as a change.
  expect(await driver.read()).toEqual(before);

  // The change with the first revision still works, which confirms that the refusals have not
  // moved it.
  const { status, body } = await patch(change({}));
  expect([status, body.revision]).toEqual([200, before.revision + 1]);
  // The very same request is now outdated, as the revision has gone up by one.
  expect((await patch(change({}))).status).toBe(409); // sent again after a lost answer
});

test('changes of fields that belong together apply once all of them are approved', async () => {
  const driver = await signedIn(BIKE);
  // Kept for comparison while only a part of the new bank data is approved.
  const earlier = await driver.privateProfile();
  const qr = await service.uploadPhoto(driver.token);
  // All three bank fields are sent together, because the set already has approved values and
  // applies as a whole.
  await driver.send({ bankName: 'ACB', bankAccount: '87654321', 'document:bankAccountQr': [qr] }, { section: 'bank' });
  // The new value is shown next to the approved one, which stays in use. The three keys name the
  // fields that belong together when the change is taken back.
  expect(await driver.field('bankName')).toMatchObject({
    value: 'ACB',
    approvedValue: 'Vietcombank',
    cancelFieldKeys: ['bankName', 'bankAccount', 'document:bankAccountQr'],
    editable: true,
  });
  // Two of three are approved; the code for payments is still open, so the profile must stay as it
  // was.
  await driver.play('verify', { keys: ['bankName', 'bankAccount'] });
  expect(await driver.privateProfile()).toEqual(earlier);
  // Approving the third field completes the set, and all three values apply at once.
  await driver.play('verify');
  expect(await driver.privateProfile()).toMatchObject({ bankName: 'ACB', bankAccount: '87654321', bankQr: qr });

  // The operator opens the number alone. The photos and the tax code may then come with it,
  // although they were not opened themselves.
  await driver.play('set', { fields: { idNumber: { editEnabled: true } } });
  // The number is correct in itself; it is refused because the other members of its set are
  // missing.
  const alone = await driver.send({ idNumber: '079088009999' }, { section: 'identity' });
  expect(Object.keys(alone.body.fieldErrors)).toEqual(['document:cccdFront', 'document:cccdBack', 'personalTaxCode']);
  const [front, back] = await photos(driver.token, 2);
  // The tax code has to be the same 12 digits as the new number.
  const whole = { idNumber: '079088009999', personalTaxCode: '079088009999' };
  await driver.send({ ...whole, 'document:cccdFront': [front], 'document:cccdBack': [back] }, { section: 'identity' });
  // The number counts as verified, but the old one stays approved until the photos and the tax
  // code follow.
  await driver.play('verify', { keys: ['idNumber'] });
  expect(await driver.field('idNumber')).toMatchObject({
    status: 'VERIFIED',
    identityBundlePending: true,
    approvedValue: '079088001234',
  });
  // Approves the remaining members, after which the new number replaces the old one.
  await driver.play('verify');
  const identity = await driver.field('idNumber');
  expect(identity).toMatchObject({ approvedValue: '079088009999' });
  // The mark is left out when nothing is pending, not sent as false.
  expect(identity.identityBundlePending).toBeUndefined();
  // The change was made by a driver who was already approved, so the first registration does not
  // become pending again.
  expect((await driver.record()).onboarding.pending).toBe(false);
});

test('an owner who becomes "not the owner" must add the consent, and can work during the review', async () => {
  const driver = await signedIn(CAR);
  // The status is locked after its approval, so the operator has to open it before the driver can
  // change it.
  await driver.play('set', { fields: { vehicleDocumentStatus: { editEnabled: true } } });
  // The consent takes two photos in this test, sent in the same change as the new status.
  const consent = await photos(driver.token, 2);
  const sent = { vehicleDocumentStatus: 'NON_OWNER', 'document:vehicleUsageRights': consent };
  expect((await driver.send(sent, { section: 'ownership' })).status).toBe(200);
  // The consent is listed now that the new status asks for it, and is marked as a part of the
  // pending change.
  expect(await driver.field('document:vehicleUsageRights')).toMatchObject({
    value: consent,
    ownershipChangePending: true,
  });
  // The former ownership remains approved during the review, so the driver is not held back.
  expect((await driver.record()).onboarding.pending).toBe(false);
  await driver.play('verify');
  expect(await driver.field('vehicleDocumentStatus')).toMatchObject({ approvedValue: 'NON_OWNER' });
});

test('an emergency contact is added and removed', async () => {
  const driver = await signedIn(CAR);
  // Name and phone go together, since either one without the other is refused.
  await driver.send({ emergencyName: 'Lê Thị Mai', emergencyPhone: '0908222333' });
  await driver.play('verify');
  expect(await driver.privateProfile()).toMatchObject({ emergencyName: 'Lê Thị Mai', emergencyPhone: '0908222333' });
  // Both are emptied in one change for the same reason: a name left without a number would be an
  // error.
  await driver.send({ emergencyName: '', emergencyPhone: '' });
  // The field is empty at once, but the approved name is still there until an operator agrees to
  // its removal.
  expect(await driver.field('emergencyName')).toMatchObject({
    value: '',
    removalRequested: true,
    hasApprovedValue: true,
  });
  // Approving a removal clears the approved values, which then show as null in the profile.
  await driver.play('verify');
  expect(await driver.privateProfile()).toMatchObject({ emergencyName: null, emergencyPhone: null });
});

test('a value that is missing can be sent again, even if the field was verified before and is locked', async () => {
  const driver = await signedIn(BIKE);
  // Sets a state that the ordinary steps do not lead to: a plate that was approved, but whose
  // value is now missing.
  await driver.play('set', { fields: { licensePlate: { value: '', submitted: false } } });
  // A status of SUBMITTED does not mean that something was sent here; submitted: false tells the
  // two apart.
  expect(await driver.field('licensePlate')).toMatchObject({ status: 'SUBMITTED', submitted: false, editable: true });

  const record = 'document:criminalRecord';
  // The photo is sent, rejected and then withdrawn with an empty list, which is allowed because
  // the field is optional.
  await driver.send({ [record]: await photos(driver.token, 1) });
  await driver.play('reject');
  await driver.send({ [record]: [] });
  await driver.play('verify');
  // Even verified, the empty field stays open, so that the driver can send a photo later.
  expect(await driver.field(record)).toMatchObject({
    status: 'VERIFIED',
    value: [],
    editable: true,
    editEnabled: true,
  });
});

test('the photos of a dossier are for its driver alone; samples are for every driver', async () => {
  const driver = await signedIn(BIKE);
  const { imageUrls } = await driver.field('document:cccdFront');
  // Fetches the picture directly because only the status is of interest, not a JSON body.
  const statusOf = async (path: string, token: string) =>
    (await fetch(service.origin + path, { headers: { Authorization: `Bearer ${token}` } })).status;
  expect(await statusOf(imageUrls[0], driver.token)).toBe(200);
  // The path is correct and the other driver is signed in, yet the answer is 404, as for a picture
  // that does not exist.
  expect(await statusOf(imageUrls[0], await service.signIn('driver', CAR))).toBe(404);

  for (const category of ['car', 'bike']) {
    const { body } = await service.send('GET', `${DOSSIER}/document-samples/${category}`, undefined, driver.token);
    // Follows each sample in the list, so that none is offered that cannot be loaded. The id is
    // compared too, to name the one that fails.
    for (const { id } of body.documents.flatMap((one: { images: object[] }) => one.images)) {
      expect([id, await statusOf(`${DOSSIER}/document-samples/${category}/${id}`, driver.token)]).toEqual([id, 200]);
    }
  }
});

test('a new e-mail address comes with its proof, and is approved at once', async () => {
  const driver = await signedIn(BIKE);
  const email = 'moi@example.com';
  // The address is well formed; it is refused because the proof is missing.
  expect((await driver.send({ email })).status).toBe(400);
  // The request returns a challenge, the challenge and the code give a proof, and the proof goes
  // along with the change.
  const { body } = await service.send('POST', '/me/email-verification/request', { email }, driver.token);
  const code = { email, challenge: body.challenge, code: '123456' };
  const { proof } = (await service.send('POST', '/me/email-verification/verify', code, driver.token)).body;
  await driver.send({ email }, { emailVerificationProof: proof });
  // No operator has acted in between: the proof takes the place of the review.
  expect(await driver.field('email')).toMatchObject({ value: email, status: 'VERIFIED' });
  expect(await driver.privateProfile()).toMatchObject({ email, emailUnverified: false });
});

test('a new phone number shows in the dossier at once', async () => {
  const driver = await signedIn(BIKE);
  const { revision } = await driver.read();
  const phone = '0907000111';
  // A phone number has its own calls, since a change of the dossier that contains the field
  // 'phone' is refused.
  const change = await service.send('POST', '/drivers/me/phone-change/request', { phone }, driver.token);
  const code = { requestId: change.body.requestId, code: '123456' };
  const { body } = await service.send('POST', '/drivers/me/phone-change/verify', code, driver.token);
  // The change of the number counts as a change of the dossier and raises its revision by one.
  expect(body.onboarding).toMatchObject({ revision: revision + 1 });
  // The token from before the change is used here, so the driver stays signed in with it.
  expect(await driver.field('phone')).toMatchObject({ value: phone, status: 'VERIFIED' });
});

test('the phone number is proven by a code, and tests can set rare states', async () => {
  const driver = await signedIn(BIKE);
  // Sets values both of the dossier as a whole and of single fields. The insurance ended on a day
  // in the past, and the receipt gets a label and a group.
  await driver.play('set', {
    view: { phoneVerified: false },
    fields: {
      'document:bikeCompulsoryCivilLiabilityInsurance': { approvedExpiresAt: '2020-01-01' },
      'document:bankMortgageReceipt': { label: 'Giấy biên nhận thế chấp', group: 'vehicle' },
    },
  });
  expect((await driver.read()).phoneVerified).toBe(false);
  // The mark follows from the approved date of expiry; it was not set itself.
  expect(await driver.field('document:bikeCompulsoryCivilLiabilityInsurance')).toMatchObject({
    approvedInsuranceExpired: true,
  });
  // The document key is the field's key without its prefix 'document:'.
  expect(await driver.field('document:bankMortgageReceipt')).toMatchObject({ documentKey: 'bankMortgageReceipt' });
  const { challenge } = (await service.send('POST', `${DOSSIER}/phone/request`, {}, driver.token)).body;
  // The challenge of the first answer is sent back under the name requestId.
  const code = { requestId: challenge, code: '123456' };
  expect((await service.send('POST', `${DOSSIER}/phone/verify`, code, driver.token)).body.phoneVerified).toBe(true);

  // Afterwards the dossier answers 404, and the record and the account leave out their onboarding
  // data instead of calling it finished.
  await driver.play('remove');
  expect((await service.send('GET', DOSSIER, undefined, driver.token)).status).toBe(404);
  expect((await driver.record()).onboarding).toBeUndefined();
  expect((await service.send('GET', '/me/', undefined, driver.token)).body.driverOnboardingPending).toBeUndefined();
});
