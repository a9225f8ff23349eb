import { apiClient } from '@/core/api/apiClient';
import { appendFile } from '@/platform/pictures';

/** Stores a picture for the driver's records and answers its path. */
export async function uploadDriverKycImage(uri: string, type = 'image/jpeg', signal?: AbortSignal): Promise<string> {
  const extension = type.includes('png') ? '.png' : '.jpg';
  const name = fileNameOf(uri, 'photo').replace(/\.\w+$/, extension);
  return upload('/drivers/me/vehicle-reverification/uploads', { uri, name, type }, { timeout: 60_000, signal });
}

/** Stores the selfie of the day. It only counts after `submitVerificationSelfie`. */
export async function uploadDriverSelfie(uri: string, type = 'image/jpeg', signal?: AbortSignal): Promise<string> {
  const file = { uri, name: fileNameOf(uri, 'selfie'), type };
  const path = await upload('/drivers/me/verification-selfie/uploads', file, { timeout: 30_000, signal });
  if (typeof path !== 'string' || !path.startsWith('/uploads/driver-selfie/')) {
    throw new Error('Không nhận được ảnh xác minh đã tải lên. Vui lòng thử lại.');
  }
  return path;
}

const fileNameOf = (uri: string, kind: string) => uri.split('/').pop() || `${kind}-${Date.now()}.jpg`;

async function upload(
  path: string,
  file: { uri: string; name: string; type: string },
  options: { timeout: number; signal?: AbortSignal },
): Promise<string> {
  const form = new FormData();
  await appendFile(form, 'file', file);
  const headers = { 'Content-Type': 'multipart/form-data' };
  return (await apiClient.post<{ url: string }>(path, form, { ...options, headers })).data.url;
}
