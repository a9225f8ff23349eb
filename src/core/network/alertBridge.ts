import { type AlertOptions, interceptAlerts } from '@/platform/alert';
import { NETWORK_ERROR_MESSAGE, useNetworkNoticeStore } from './networkNoticeStore';

/** "Vui lòng thử lại." does not say what has failed. */
const ONLY_ADVICE = /^(Vui lòng thử|Thử lại|Kiểm tra kết nối)/;
/** Alerts with these texts tell of a lost connection themselves. */
const LOST_CONNECTION = /kiểm tra mạng|hết thời gian chờ|^Chưa xác nhận được/;

/**
 * Changes every alert of the app: one with `NETWORK_ERROR_MESSAGE` becomes the network notice, all others are shown
 * without a title. Returns the function that ends this.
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

/** The alert's text. The title is put before it if only the title says what is asked or what has failed. */
function textWithoutTitle(title: string, message = ''): string {
  const subject = title.trim();
  const text = message.trim();
  if (text === '') return title;
  if (subject.endsWith('?') && !text.includes('?')) return `${subject}\n${text}`;
  if (subject !== '' && ONLY_ADVICE.test(text)) return `${subject.replace(/\.$/, '')}. ${text}`;
  return message;
}
