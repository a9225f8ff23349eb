// The calls for a driver's dossier: reading it and its pictures, and sending changes. Also the operator's controls.
import { z } from 'zod';
import { type Account, BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE, findAccount } from '../base/accounts.ts';
import { checkCode, codeAnswer, sendCode } from '../base/codes.ts';
import { phone, sixDigits } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { sendPicture, sendSeedPicture } from '../base/uploads.ts';
import { driverOf } from '../drivers.ts';
import { resubmit, submission } from './changing.ts';
import { dossierChanged, dossierOf, dossierView, removeDossier } from './dossier.ts';
import { approvedDossier } from './firstDossiers.ts';
import { decision, reject, set, verify } from './reviewing.ts';
import { hasSample, sampleDocuments, sampleFile } from './samples.ts';

/**
 * Must stay in step with PHOTOS_PATH in dossier.ts, whose photo links lead to the documents route
 * below.
 */
const PATH = '/drivers/me/onboarding';
const PHOTO_POLICY = '4';

/**
 * Handlers use the result without a null check, because refuse takes the place of a missing
 * dossier with a 404.
 */
const requireDossier = (account: Account) => dossierOf(account) ?? refuse(404, 'Chưa có hồ sơ tài xế.');
const category = z.enum(['car', 'bike']);
/**
 * Sending and checking a code must use the same subject. The account id in it keeps the codes of
 * different drivers apart.
 */
const phoneSubject = (account: Account) => `dossier phone of ${account.id}`;

export const driverDossiers: Resource = {
  seed() {
    const bike = findAccount('driver', BIKE_DRIVER_PHONE);
    const car = findAccount('driver', CAR_DRIVER_PHONE);
    // Both accounts are needed: if either is missing, neither gets a dossier.
    if (!bike || !car) return;
    approvedDossier(bike, driverOf(bike), {
      dateOfBirth: '1988-05-14',
      idNumber: '079088001234',
      address: '12 Nguyễn Trãi, Phường Bến Thành, TP Hồ Chí Minh',
      emergencyName: 'Trần Thị Hoa',
      emergencyPhone: '0908111222',
      vehicleColor: 'Đen',
      manufactureYear: 2021,
      bikeVehicleClass: 'MANUAL',
    });
    approvedDossier(car, driverOf(car), {
      dateOfBirth: '1983-11-02',
      idNumber: '079083005678',
      address: '85 Lê Lợi, Phường Sài Gòn, TP Hồ Chí Minh',
      vehicleColor: 'Trắng',
      manufactureYear: 2022,
      fuelType: 'GASOLINE',
      seatCount: 4,
      cooperativeTaxCode: '0312345678',
    });
  },

  routes({ driver, local }) {
    const ofAllDrivers = { query: z.strictObject({ includeLegacy: z.literal('1').optional() }) };
    // dossierView would answer null for a driver without a dossier, so requireDossier runs first
    // to make that a 404. The handler does not read includeLegacy, so the answer is the same with
    // or without it.
    driver.get(PATH, ofAllDrivers, ({ account }) => requireDossier(account) && dossierView(account));

    driver.patch(PATH, { body: submission }, ({ account, body, request }) => {
      // Compared as text, since header values arrive as strings. The check stands before resubmit,
      // so that it comes ahead of any change to the dossier.
      if (request.headers['x-zuvo-document-photo-policy'] !== PHOTO_POLICY) {
        refuseFaulty(request, 'The header x-zuvo-document-photo-policy must say 4.');
      }
      resubmit(account, requireDossier(account), body);
      return dossierView(account);
    });

    driver.get(`${PATH}/documents/:folder/:file`, {}, ({ account, params, reply }) => {
      const path = `/uploads/${params.folder}/${params.file}`;
      // Undoes the rewriting in photoUrls: a request for documents/a/b.jpg looks up
      // /uploads/a/b.jpg. The path must be in this driver's own set, which also keeps replaced
      // photos, because dossierChanged only adds to it.
      return sendPicture(reply, requireDossier(account).photos.has(path) ? path : null);
    });
    driver.get(`${PATH}/document-samples/:category`, {}, ({ params }) => ({
      documents: sampleDocuments(category.parse(params.category)),
    }));
    driver.get(`${PATH}/document-samples/:category/:imageId`, {}, ({ params, reply }) => {
      const isKnown = hasSample(category.parse(params.category), params.imageId);
      return isKnown ? sendSeedPicture(reply, sampleFile(params.imageId)) : refuse(404, 'Không tìm thấy ảnh.');
    });

    driver.post(`${PATH}/phone/request`, { body: z.strictObject({}) }, ({ account }) => {
      // Called only for its refusal, so that no code goes out for an account without a dossier.
      requireDossier(account);
      return codeAnswer(sendCode(phoneSubject(account)));
    });
    driver.post(
      `${PATH}/phone/verify`,
      { body: z.strictObject({ requestId: z.string(), code: sixDigits }) },
      ({ account, body }) => {
        const dossier = requireDossier(account);
        // The result is not used, so a wrong code can keep the flag below from being set only if
        // this call throws.
        checkCode(phoneSubject(account), body.code, { challengeId: body.requestId });
        dossier.phoneVerified = true;
        // No field changed, so the list is empty: the revision rises and the app is told, but all
        // fingerprints stay as they are.
        dossierChanged(account, dossier, []);
        return dossierView(account);
      },
    );

    local.post('/__local/driver-dossiers/:phone/play', { body: decision }, ({ params, body }) => {
      const account = findAccount('driver', phone.parse(params.phone)) ?? refuse(404, 'There is no such driver.');
      const dossier = requireDossier(account);
      // The last branch catches whatever the first three do not name, and it deletes the dossier.
      // A new step in the decision schema needs its own branch above it.
      if (body.step === 'verify') verify(account, dossier, body);
      else if (body.step === 'reject') reject(account, dossier, body);
      else if (body.step === 'set') set(account, dossier, body);
      else removeDossier(account);
      return body.step === 'remove' ? null : dossierView(account);
    });
  },
};
