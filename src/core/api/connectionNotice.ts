import { isActionConnectionFailure } from '../network/actionFailures';
import { NETWORK_ERROR_MESSAGE, useNetworkNoticeStore } from '../network/networkNoticeStore';

/** Shows the notice of a lost connection, unless the request's action reports it or another screen is shown by now. */
export function notifyApiConnectionFailure(error: unknown): void {
  if (!isActionConnectionFailure(error)) return;
  const request = error.config;
  if (request?.__networkActionManaged || request?.skipNetworkNotice || request?.signal?.aborted) return;
  const notices = useNetworkNoticeStore.getState();
  if (request?.__networkScopeVersion !== notices.scopeVersion) return;
  if (notices.markFailure()) notices.show('Không thể kết nối', NETWORK_ERROR_MESSAGE);
}
