import { hooks } from '@/core/hooks';
import { logWarning } from '@/platform/log';

/** Lets the account's notifications reach this phone. A failure is logged without the request and its token. */
export async function registerPush(): Promise<void> {
  try {
    await hooks.registerPush();
  } catch (error) {
    logWarning('push', 'Không đăng ký được thiết bị nhận thông báo', error);
  }
}
