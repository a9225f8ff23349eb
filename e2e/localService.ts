// The local service of one worker, and its controls as functions.
import { type ChildProcess, fork } from 'node:child_process';
import type { Account } from '../service/base/accounts.ts';
import type { Role } from '../service/base/fields.ts';
import type { ReceivedRequest } from '../service/base/requestList.ts';
import { matchesPath, type PlannedAnswer, type Weather } from '../service/base/trouble.ts';
import type { PastKind } from '../service/rides/pastRides.ts';

const ANSWER_LIMIT_MS = 20_000;

export class LocalService {
  readonly port: number;
  readonly origin: string;
  readonly riderApp: string;
  readonly driverApp: string;
  private readonly process: ChildProcess;
  private output = '';

  /** Resolves when the service listens. If another program uses `port`, the service takes a higher one. */
  static async start(port: number): Promise<LocalService> {
    const service = new LocalService(port);
    const listens = await new Promise<boolean>((decide) => {
      service.process.stdout?.once('data', () => decide(true));
      service.process.once('exit', () => decide(false));
    });
    if (listens) return service;
    const output = service.takeOutput();
    if (output.includes('is in use')) return LocalService.start(port + 100);
    throw new Error(`The local service did not start. ${output}`);
  }

  private constructor(port: number) {
    this.port = port;
    this.origin = `http://localhost:${port}`;
    this.riderApp = `http://localhost:${port + 1}`;
    this.driverApp = `http://localhost:${port + 2}`;
    this.process = fork('service/main.ts', { env: { ...process.env, PORT: String(port) }, stdio: 'pipe' });
    for (const stream of [this.process.stdout, this.process.stderr]) {
      stream?.on('data', (text) => {
        this.output += text;
      });
    }
  }

  stop() {
    this.process.kill();
  }

  /** What the service has printed since the last call of this method: codes, and requests that it has refused. */
  takeOutput() {
    const { output } = this;
    this.output = '';
    return output;
  }

  /** The requests received after the one with number `after`; `path` may hold `*` for one segment. */
  async requests({ method, path, after = 0 }: { method?: string; path?: string; after?: number } = {}) {
    const all = (await this.call('GET', `/__local/requests?after=${after}`)) as ReceivedRequest[];
    return all.filter(
      (request) => (!method || request.method === method) && (!path || matchesPath(path, request.path)),
    );
  }

  /** The next matching request gets this answer instead of the real one, or is cut or delayed. */
  answer = (method: PlannedAnswer['method'], path: string, answer: Omit<PlannedAnswer, 'method' | 'path'>) =>
    this.call('POST', '/__local/answers', { method, path, ...answer });
  forgetAnswers = () => this.call('DELETE', '/__local/answers');
  weather = (weather: Weather) => this.call('PUT', '/__local/weather', weather);
  moveClock = (aheadMs: number) => this.call('POST', '/__local/clock', { aheadMs });
  emit = (role: Role, phone: string, event: string, payload?: unknown) =>
    this.call('POST', '/__local/emit', { role, phone, event, payload });
  closeSockets = () => this.call('POST', '/__local/sockets', { open: false });
  openSockets = () => this.call('POST', '/__local/sockets', { open: true });
  changeSettings = (settings: Record<string, object>) => this.call('PATCH', '/__local/settings', settings);
  changeAccount = (role: Role, phone: string, fields: Record<string, unknown>) =>
    this.call('PATCH', `/__local/accounts/${role}/${phone}`, fields);
  /** Acts for somebody else: `play('rides', id, {as: 'driver', step: 'arrive'})`. */
  play = (resource: string, id: string, step: { as: string; step: string; [more: string]: unknown }) =>
    this.call('POST', `/__local/${resource}/${id}/play`, step);
  /** Overrides fields of a ride, for records that the service never makes by itself. */
  changeRide = (id: string, fields: Record<string, unknown>) => this.call('PATCH', `/__local/rides/${id}`, fields);
  /** Adds finished rides, which take the given kinds in turn. Returns their ids, the latest first. */
  addPastRides = (count: number, ...kinds: PastKind[]) =>
    this.call('POST', '/__local/past-rides', { count, ...(kinds.length ? { kinds } : {}) }) as Promise<string[]>;
  reset = () => this.call('POST', '/__local/reset');

  /** All accounts of a role and a number. */
  async accounts(role: Role, phone: string) {
    const state = (await this.call('GET', '/__local/state')) as { accounts: { accounts: Record<string, Account> } };
    return Object.values(state.accounts.accounts).filter((account) => account.role === role && account.phone === phone);
  }

  signIn = (role: Role, phone: string, password = '123456') =>
    this.call('POST', '/auth/login', { role, phone, password }) as Promise<{ token: string; profile: { id: string } }>;

  /** Makes any call of the service and returns the answer. Throws if it is refused. */
  async call(method: string, path: string, body?: unknown, token?: string): Promise<unknown> {
    const response = await fetch(this.origin + path, {
      method,
      headers: {
        ...(body === undefined ? {} : { 'Content-Type': 'application/json' }),
        ...(token ? { Authorization: `Bearer ${token}` } : {}),
      },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
    }).catch((cause) => {
      throw new Error(`${method} ${path}: the local service did not answer.`, { cause });
    });
    const text = await response.text();
    if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${text}`);
    return text === '' ? undefined : JSON.parse(text);
  }
}
