import { fieldsOf, requireRecord } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { answerStatus } from '@/core/api/apiErrors';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { pathId } from '@/core/api/pathId';
import { isRecord } from '@/core/api/readFields';
import { readVoiceCall, type VoiceCall, type VoiceCallJoin } from './voiceCall';

/** For reads that the app makes by itself: the user is not told of a failure, and the next occasion reads again. */
const READ = { timeout: 10_000, skipTransientReadRetry: true, skipNetworkNotice: true };
const END_TIMEOUT_MS = 5_000;

const configuration = createMemoryReadCache<boolean>(300_000);

/** The requests about calls. Aborting a `signal` cancels the request. */
export const voiceCallService = {
  /** Fails with the server's refusal if the two parties of the ride may not contact each other. */
  async checkContactAccess(rideId: string, signal?: AbortSignal): Promise<void> {
    await apiClient.get(`/chat/rides/${pathId(rideId)}/contact-access`, { ...READ, signal });
  },

  /** Whether calls inside the app are switched on. */
  enabled: (): Promise<boolean> =>
    configuration.get(async () => {
      try {
        const { data } = await apiClient.get<unknown>('/calls/config', READ);
        if (!isRecord(data)) throw new Error('The answer holds no configuration.');
        return data.enabled === true;
      } catch (error) {
        if (answerStatus(error) === 404) return false;
        throw error;
      }
    }),

  /** The account's unfinished call. Only `call: null` means that there is none, and ends the call on this phone. */
  async active(): Promise<VoiceCall | null> {
    if (!(await voiceCallService.enabled())) return null;
    const { call } = fieldsOf((await apiClient.get<unknown>('/calls/active', READ)).data);
    return call === null ? null : recordIn(call);
  },

  async get(callId: string): Promise<VoiceCall> {
    const { data } = await apiClient.get<unknown>(callPath(callId), READ);
    return recordIn(data);
  },

  async start(rideId: string, callId: string, signal?: AbortSignal): Promise<VoiceCall> {
    const { data } = await apiClient.post<unknown>('/calls/', { rideId, id: callId }, { signal });
    return recordIn(data);
  },

  async accept(callId: string, signal?: AbortSignal): Promise<VoiceCall> {
    const { data } = await apiClient.post<unknown>(`${callPath(callId)}/accept`, {}, { signal });
    return recordIn(data);
  },

  /** Joining twice is allowed, so a lost request is simply repeated. */
  async join(callId: string, signal?: AbortSignal): Promise<VoiceCallJoin> {
    const options = { signal, retryTransientRead: true, skipNetworkNotice: true };
    const { data } = await apiClient.post<unknown>(`${callPath(callId)}/join`, {}, options);
    const { call, url, token } = fieldsOf(data);
    return { call: recordIn(call), url: String(url), token: String(token) };
  },

  async end(callId: string, failed = false): Promise<void> {
    await apiClient.post(`${callPath(callId)}/end`, { failed }, { timeout: END_TIMEOUT_MS });
  },
};

const callPath = (callId: string) => `/calls/${pathId(callId)}`;

/** Throws if the answer has no call, so that callers treat it like a lost answer. */
const recordIn = (data: unknown): VoiceCall => requireRecord(data, readVoiceCall);
