// The service inside a unit test, and requests as a client sends them.
import { startService } from './startService.ts';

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
    });
    const text = await response.text();
    // biome-ignore lint/suspicious/noExplicitAny: each test knows what it asked for.
    return { status: response.status, body: (text === '' ? undefined : JSON.parse(text)) as any };
  }

  const signIn = async (role: 'rider' | 'driver', phone: string, more: object = {}) => {
    const { body } = await send('POST', '/auth/login', { role, phone, password: '123456', ...more });
    return body.token as string;
  };

  /** Starts an app anew: what a test imports from here on belongs to a fresh process that talks to this service. */
  async function startApp(settings: object = {}) {
    jest.resetModules();
    const { appInfo } = await import('@/platform/appInfo');
    Object.assign(appInfo.settings, { apiBaseUrl: origin, ...settings });
  }

  return { origin, send, signIn, startApp, reset: () => send('POST', '/__local/reset'), stop };
}
