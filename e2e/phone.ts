// Helpers for all screens of both apps, and the accounts to use. The helpers for the sign-in are in signIn.ts.
import { expect, type Locator, type Page } from '@playwright/test';
import type { DeviceNotification } from '@/platform/notifications';
import type { LocalService } from './localService.ts';

/** Accounts that the local service begins with; their PIN and every one-time code are 123456. */
export const RIDER = '0901234567';
export const DRIVER = '0907654321';
export const CODE = '123456';

export const button = (phone: Page, name: string | RegExp) => phone.getByRole('button', { name, exact: true });
export const press = (phone: Page, name: string | RegExp) => button(phone, name).click();

/** Takes a photo of a document. `picture` is a file of `service/pictures/dossier`, `place` the name on the button. */
export async function photograph(phone: Page, place: string, picture: string) {
  const camera = phone.waitForEvent('filechooser');
  await press(phone, `Chụp ${place}`);
  await (await camera).setFiles(`service/pictures/dossier/${picture}.jpg`);
  await expect(button(phone, `Xem ${place}`)).toBeVisible();
}

/** Types into a field that selects its text a moment after the tap. */
export async function typeOver(phone: Page, field: Locator, digits: string) {
  await field.click();
  // Waits by the app's clock, which a test may have stopped.
  await field.evaluate(() => new Promise((resolve) => setTimeout(resolve, 50)));
  await phone.keyboard.type(digits);
}

/** Presses Tab until the cursor reaches the control. */
export async function tabTo(phone: Page, control: Locator) {
  const isFocused = () => control.evaluate((element) => element === document.activeElement);
  for (let presses = 0; presses < 80 && !(await isFocused()); presses++) await phone.keyboard.press('Tab');
  await expect(control).toBeFocused();
}

/** Confirms a step of a ride, as the driver does. */
export const swipe = async (phone: Page, step: string) => pull(phone, button(phone, step), 200);

/** Pulls the thumb of a swipe control. */
export async function pull(phone: Page, thumb: Locator, distance: number) {
  await thumb.hover(); // waits until it does not move
  const box = await thumb.boundingBox();
  if (!box) throw new Error('The thumb is not shown.');
  await phone.mouse.down();
  await phone.mouse.move(box.x + box.width / 2 + distance, box.y + box.height / 2 + 5, { steps: 8 });
  await phone.mouse.up();
}

/** Checks that the text is visible. Covered screens also have texts, but they do not count. */
export const says = (phone: Page, text: string | RegExp, timeout?: number) =>
  expect(phone.getByText(text).filter({ visible: true }).first()).toBeVisible({ timeout });

/** The open alert. */
export const dialog = (phone: Page) => phone.getByRole('alertdialog');
export const closeDialog = (phone: Page) => press(phone, 'Đóng');

/** Puts the app into the background, or back to the front. */
export const appIs = (phone: Page, state: 'active' | 'background') =>
  phone.evaluate((appState) => window.testDevice.set('appState', appState), state);

/** A notification arrives while the app is in this state, and the user taps it. */
export function tapNotification(
  phone: Page,
  message: DeviceNotification,
  appState: 'active' | 'background' = 'active',
) {
  return phone.evaluate(
    (push) => {
      window.testDevice.set('appState', push.appState);
      window.testDevice.send('notification', push.message);
      window.testDevice.set('appState', 'active');
      window.testDevice.send('notificationTap', { id: push.message.id });
    },
    { appState, message },
  );
}

export const FIVE_MINUTES = 5 * 60_000;

/** Moves the clocks of the phone and the service forward. */
export async function letPass(ms: number, phone: Page, service: LocalService) {
  await service.moveClock(ms);
  await phone.clock.fastForward(ms);
}
