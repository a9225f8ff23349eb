import { type AlertOptions, interceptAlerts } from '@/platform/alert';
import { NETWORK_ERROR_MESSAGE, useNetworkNoticeStore } from './networkNoticeStore';

const RETRY_TEXT = 'Vui lòng thử lại.';
/** How alerts speak of it that name what was not done. */
const LOST_CONNECTION = /kiểm tra mạng|^Chưa xác nhận được/;

/**
 * Every alert of the app passes here: what tells of a lost connection becomes the network notice, the rest is shown
 * without its title. Answers "remove".
 */
export function installNetworkAlertBridge(): () => void {
  const remove = interceptAlerts((next) => (title, message, options) => {
    if (message === NETWORK_ERROR_MESSAGE) return showAsNotice(title, message, options);
    if (message && LOST_CONNECTION.test(message)) useNetworkNoticeStore.getState().leaveToAlert();
    next('', textWithoutTitle(title, message), options);
  });
  return () => {
    remove();
    useNetworkNoticeStore.getState().recover();
  };
}

function showAsNotice(title: string, message: string, options: AlertOptions = {}): void {
  const notices = useNetworkNoticeStore.getState();
  if (notices.incidentActive) notices.show(title, message, options);
  else options.onDismiss?.();
}

/** The message alone must say what happened: "Vui lòng thử lại." says it only together with the title. */
function textWithoutTitle(title: string, message = ''): string {
  const subject = title.trim();
  const text = message.trim();
  if (text === '') return title;
  if (text !== RETRY_TEXT || subject === '') return message;
  return `${subject.replace(/\.$/, '')}. ${RETRY_TEXT}`;
}
