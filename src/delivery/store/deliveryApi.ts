import type { AxiosRequestConfig } from 'axios';
import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { DELIVERY_CLIENT_VERSION } from '@/core/config/constants';

const announced = (config: AxiosRequestConfig = {}): AxiosRequestConfig => ({
  ...config,
  headers: { ...config.headers, 'X-Delivery-Version': String(DELIVERY_CLIENT_VERSION) },
});

/** Sends all requests below /deliveries. Each names the version of the parcel API that this app understands. */
export const deliveryApi = {
  get: (path: string, config?: AxiosRequestConfig) => apiClient.get<unknown>(path, announced(config)),
  post: (path: string, body?: unknown, config?: AxiosRequestConfig) =>
    apiClient.post<unknown>(path, body, announced(config)),
  patch: (path: string, body: unknown, config?: AxiosRequestConfig) =>
    apiClient.patch<unknown>(path, body, announced(config)),
};

/** Path of an order or of something below it. */
export const deliveryPath = (orderId: string, below = ''): string => `/deliveries/${pathId(orderId)}${below}`;
