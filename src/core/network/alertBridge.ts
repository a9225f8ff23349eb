import { type AlertOptions, interceptAlerts } from '@/platform/alert';
import { NETWORK_ERROR_MESSAGE, useNetworkNoticeStore } from './networkNoticeStore';

/** "Vui lòng thử lại." does not say what has failed. */
const ONLY_ADVICE = /^(Vui lòng thử|Thử lại|Kiểm tra kết nối)/;
/** How alerts speak of it that name what was not done. */
const LOST_CONNECTION = /kiểm tra mạng|hết thời gian chờ|^Chưa xác nhận được/;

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

/** The user must read what is asked, or what went wrong, also where only the title says it. */
function textWithoutTitle(title: string, message = ''): string {
  const subject = title.trim();
  const text = message.trim();
  if (text === '') return title;
  if (subject.endsWith('?') && !text.includes('?')) return `${subject}\n${text}`;
  if (subject !== '' && ONLY_ADVICE.test(text)) return `${subject.replace(/\.$/, '')}. ${text}`;
  return message;
}
