import { apiClient } from '@/core/api/apiClient';
import { markActionConnectionFailure } from '@/core/network/actionFailures';
import { appendFile } from '@/platform/pictures';

const REQUEST_LIMIT_MS = 60_000;
const UPLOAD_LIMIT_MS = 65_000; // also ends an upload that hangs outside the request

/**
 * Uploads one photo of an identity card or another document, and returns its address on the server. The texts of the
 * errors are for users.
 */
export async function uploadRegistrationImage(
  path: string,
  uri: string,
  name: string,
  type: string,
  signal?: AbortSignal,
): Promise<string> {
  if (signal?.aborted) throw uploadStopped();
  const upload = new AbortController();

  return new Promise((resolve, reject) => {
    const end = (settle: () => void) => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', stop);
      settle();
    };
    const giveUp = (reason: Error) => {
      end(() => reject(reason));
      upload.abort();
    };
    const stop = () => giveUp(uploadStopped());
    const timer = setTimeout(() => giveUp(new Error('Tải ảnh quá lâu. Vui lòng thử lại.')), UPLOAD_LIMIT_MS);
    signal?.addEventListener('abort', stop);

    send(path, { uri, name, type }, upload.signal).then(
      (url) => end(() => resolve(url)),
      (error) => {
        // The caller shows every failure; another try does no harm, even if the server has the photo already.
        markActionConnectionFailure(error);
        end(() => reject(error));
      },
    );
  });
}

async function send(
  path: string,
  file: { uri: string; name: string; type: string },
  signal: AbortSignal,
): Promise<string> {
  const form = new FormData();
  await appendFile(form, 'file', file);
  const headers = { 'Content-Type': 'multipart/form-data' };
  const options = { headers, signal, timeout: REQUEST_LIMIT_MS, skipNetworkNotice: true };
  const { data } = await apiClient.post(path, form, options);
  if (typeof data?.url !== 'string' || !data.url.trim()) throw new Error('Không tải được ảnh. Vui lòng thử lại.');
  return data.url;
}

/** With the code of a cancellation, so that callers show no error. */
const uploadStopped = () => Object.assign(new Error('Đã dừng tải ảnh.'), { code: 'ERR_CANCELED' });
