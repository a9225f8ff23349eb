// The service must accept everything that the app's forms let drivers send.
import type { DossierField, DriverOnboardingView } from '@/dossier/fields/dossierRecords';
import { serviceForTests } from '../testClient.ts';

const service = serviceForTests();

const PHONE = '0933333333';
/**
 * One table serves bikes and cars: a key that the current section lacks is skipped when the form
 * is filled in.
 */
const ENTRIES: Record<string, string> = {
  address: '1 Lê Duẩn, Hà Nội',
  licensePlate: '29A-123.45',
  vehicleBrand: 'VinFast',
  vehicleModel: 'VF 5',
  vehicleColor: 'Đỏ',
  manufactureYear: '2023',
  vehicleDocumentStatus: 'NON_OWNER',
  cooperativeTaxCode: '0101234567',
  bankName: 'ACB',
  bankAccount: '12345678',
  bankAccountHolder: 'phạm văn tài',
};

/**
 * The app's modules are imported here, after startApp, and not at the top, where they would load
 * before the app is set up. The import at the top is for types only and loads nothing. The token
 * must be set before the first call to the service.
 */
async function startDriver(token: string) {
  await service.startApp({ appVariant: 'driver' });
  const { setApiAuthToken } = await import('@/core/api/apiToken');
  setApiAuthToken(token);
  return {
    ...(await import('@/dossier/data/driverOnboardingService')),
    ...(await import('@/dossier/fields/documentPhotoPolicy')),
    ...(await import('@/dossier/rules/dossierForm')),
    ...(await import('@/dossier/rules/dossierFormEdits')),
    ...(await import('@/dossier/rules/dossierFormFields')),
    ...(await import('@/dossier/rules/dossierFormValidation')),
    ...(await import('@/dossier/rules/dossierSections')),
  };
}

test.each([
  { vehicleType: 'BIKE', bikeVehicleClass: 'ELECTRIC' },
  { vehicleType: 'CAR_ELECTRIC_4', vehicleSelection: { fuelType: 'ELECTRIC', passengers: 4 } },
])('$vehicleType: a new driver fills in the forms, and works once approved', async (vehicle) => {
  const token = await service.registerDriver(PHONE, { ...vehicle, fuelType: 'ELECTRIC' });
  const app = await startDriver(token);
  // An empty photo list must count as not given, although Boolean([]) is true.
  const isGiven = ({ value }: DossierField) => (Array.isArray(value) ? value.length > 0 : Boolean(value));

  /** Fills in the required fields that are empty, and sends them. */
  async function fillIn(view: DriverOnboardingView, id: string) {
    const section = app.driverRegistrationSections(view).find((one) => one.id === id);
    const fields = section ? app.driverRegistrationSectionDisplayFields(section) : [];
    const scope = id === 'portrait' ? 'field' : 'section';
    let form = app.startDossierForm(view, fields, { scope, resubmitOnly: false });
    for (const key of Object.keys(ENTRIES)) {
      const field = fields.find((one) => one.key === key);
      // Each edit returns the form that the next edit starts from, so the result has to be
      // assigned back. Values from the registration are kept.
      if (field && !isGiven(field)) form = app.typeIntoForm(form, key, ENTRIES[key]);
    }
    // The shown fields are read once the texts are typed in, so the list reflects the form with
    // those answers.
    for (const field of app.shownFormFields(form)) {
      if (field.input !== 'images' || field.optional) continue;
      const { minImages } = app.dossierPhotoPolicy(field);
      // Uploads one new picture for each photo needed: with minImages at 2, the loop runs twice
      // and puts two pictures into the form.
      for (let taken = 0; taken < minImages; taken += 1) {
        form = app.putFormPhoto(form, field.key, await service.uploadPhoto(token));
      }
    }
    const changes = app.dossierFormChanges(form);
    const sectionName = scope === 'section' ? id : undefined;
    // The changes are sent against the revision of the view passed in, so the caller must pass the
    // latest view.
    return app.driverOnboardingService.resubmit(view.revision, changes, undefined, undefined, sectionName);
  }

  let view = await app.driverOnboardingService.getMine();
  // The loop walks the sections as they were in the first view, while the view itself is replaced
  // after each submission.
  for (const [id, state] of Object.entries(view?.initialDossierSections ?? {})) {
    if (!view || state !== 'entry') continue;
    if (['criminal', 'health', 'badge', 'additional'].includes(id)) continue; // these have no required fields
    view = await fillIn(view, id);
    // The id is part of both sides so that a failure names the section.
    expect([id, view.initialDossierSections?.[id]]).toEqual([id, 'pending']);
  }
  // Without keys, the operator's step approves whatever waits for a decision.
  await service.send('POST', `/__local/driver-dossiers/${PHONE}/play`, { as: 'operator', step: 'verify' });
  const { body } = await service.send('GET', '/drivers/me', undefined, token);
  expect(body.onboarding).toMatchObject({ pending: false });
});
