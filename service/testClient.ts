// The service inside a unit test, and requests as a client sends them.
import { startService } from './startService.ts';

const ANSWER_LIMIT_MS = 10_000;

/** The application of a new driver, without the vehicle. */
export const driverApplication = (phone: string, phoneVerificationProof: string) =>
  ({
    phone,
    phoneVerificationProof,
    email: 'tai@example.com',
    applicantInformation: {
      fullName: 'Phạm Văn Tài',
      idNumber: '079090001234',
      dateOfBirth: '1990-02-28',
      gender: 'MALE',
      operatingProvince: 'Hà Nội',
    },
    privacyPolicyVersion: '8',
    partnerAgreementVersion: '7',
  }) as const;

export type TestService = Awaited<ReturnType<typeof startTestService>>;

/** One service for all tests of a file, reset before each of them. Call it at the head of the file. */
export const serviceForTests = () => forAllTests(startTestService);

export function forAllTests<Service extends TestService>(start: () => Promise<Service>): Service {
  const service = {} as Service; // filled before the first test
  beforeAll(async () => {
    for (const print of ['log', 'warn'] as const) jest.spyOn(console, print).mockImplementation(() => {});
    Object.assign(service, await start());
  });
  beforeEach(() => service.reset());
  afterAll(() => service.stop());
  return service;
}

export async function startTestService() {
  const { origin, stop } = await startService(0);

  async function send(method: string, path: string, body?: unknown, token?: string, headers: object = {}) {
    const response = await fetch(origin + path, {
      method,
      headers: {
        ...(body === undefined ? {} : { 'Content-Type': 'application/json' }),
        ...(token ? { Authorization: `Bearer ${token}` } : {}),
        ...headers,
      },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
    }).catch((cause) => {
      throw new Error(`${method} ${path}: the service did not answer.`, { cause });
    });
    const text = await response.text();
    // biome-ignore lint/suspicious/noExplicitAny: each test knows what it asked for.
    return { status: response.status, body: (text === '' ? undefined : JSON.parse(text)) as any };
  }

  const signIn = async (role: 'rider' | 'driver', phone: string, more: object = {}) => {
    const { body } = await send('POST', '/auth/login', { role, phone, password: '123456', ...more });
    return body.token as string;
  };

  /** Registers a driver with this vehicle. Returns their token. */
  async function registerDriver(phone: string, vehicle: object) {
    const own = { role: 'driver', phone };
    const { body } = await send('POST', '/auth/registration-phone/request', own);
    const code = { ...own, challenge: body.challenge, code: '123456' };
    const { proof } = (await send('POST', '/auth/registration-phone/verify', code)).body;
    const application = { ...driverApplication(phone, proof), ...vehicle };
    const registration = { application, registrationKey: '8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b001' };
    return (await send('POST', '/auth/driver/register-basic', registration)).body.token as string;
  }

  /** Uploads a picture of a document. Returns its path. */
  async function uploadPhoto(token: string) {
    const form = new FormData();
    form.append('file', new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' }), 'photo.jpg');
    const headers = { Authorization: `Bearer ${token}` };
    const answer = await fetch(`${origin}/driver-applications/uploads`, { method: 'POST', body: form, headers });
    return (await answer.json()).url as string;
  }

  /** Starts an app anew: modules that a test imports after this are fresh, and call this service. */
  async function startApp(settings: object = {}) {
    jest.resetModules();
    const { appInfo } = await import('@/platform/appInfo');
    Object.assign(appInfo.settings, { apiBaseUrl: origin, ...settings });
  }

  return {
    origin,
    send,
    signIn,
    registerDriver,
    uploadPhoto,
    startApp,
    reset: () => send('POST', '/__local/reset'),
    stop,
  };
}
