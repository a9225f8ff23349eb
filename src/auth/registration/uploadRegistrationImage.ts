import { apiClient } from '@/core/api/apiClient';
import { markActionConnectionFailure } from '@/core/network/actionFailures';
import { appendFile } from '@/platform/pictures';

const REQUEST_LIMIT_MS = 60_000;
const UPLOAD_LIMIT_MS = 65_000; // ends what stalls outside the request, too

/** Sends one photo of an identity or other document; gives its address on the server. The errors' texts are for users. */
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
        markActionConnectionFailure(error); // who sent it tells each failure; a photo too many on the server does no harm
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

/** Its code tells callers that nothing went wrong. */
const uploadStopped = () => Object.assign(new Error('Đã dừng tải ảnh.'), { code: 'ERR_CANCELED' });
