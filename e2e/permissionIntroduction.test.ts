// The introduction of the phone's permissions is shown once after each sign-out, and never together with another popup.
import { expect, startSignedIn, test } from './fixtures.ts';
import { appIs, closeDialog, DRIVER, dialog, RIDER } from './phone.ts';
import { enterPhone, home, pinField, signOut, takeSelfie } from './signIn.ts';

const USERS = [
  { role: 'rider', number: RIDER },
  { role: 'driver', number: DRIVER },
] as const;

for (const { role, number } of USERS) {
  test(`a ${role} signs in again: first the update card opens, then the introduction, then the message about an invite link`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = { rider, driver }[role];
    const introduction = phone.getByRole('heading', { name: 'Yêu cầu cấp quyền' });
    const alert = dialog(phone);
    await startSignedIn(phone, service, role, number);
    await phone.goto(`/?set.applicationId=com.kivra.${role}&set.nativeBuild=41`);
    await signOut(phone);

    await service.changeSettings({ appUpdateConfig: { [`${role}MinimumBuild`]: 42 } });
    await enterPhone(phone, number);
    await pinField(phone).fill('123456');
    if (role === 'driver') await takeSelfie(phone);
    await expect(phone.getByText('Đã có phiên bản mới')).toBeVisible();
    await phone.waitForTimeout(1_000);
    await expect(introduction).toHaveCount(0);

    await phone.goto('/?set.nativeBuild=42');
    await expect(introduction).toBeVisible();
    await phone.evaluate(() => {
      window.testDevice.set('locationPermission', 'undetermined');
      window.testDevice.set('backgroundLocationPermission', 'undetermined');
      window.testDevice.send('url', 'kivra-local://invite/minhanh8');
    });
    await phone.waitForTimeout(1_000);
    await expect(alert).toHaveCount(0);

    await phone.getByRole('button', { name: 'Tiếp tục' }).click();
    await expect(alert).toBeVisible();
    await expect(introduction).toHaveCount(0);
    await closeDialog(phone);
    await phone.reload();
    await expect(home(phone)).toBeVisible();
    await phone.waitForTimeout(1_000);
    await expect(introduction).toHaveCount(0);
  });
}

test('the introduction counts as read if the rider leaves the app before answering', async ({ rider, service }) => {
  const introduction = rider.getByRole('heading', { name: 'Yêu cầu cấp quyền' });
  const signInAgain = async () => {
    await signOut(rider);
    await enterPhone(rider, USERS[0].number);
    await pinField(rider).fill('123456');
    await expect(introduction).toBeVisible();
    // It counts as read only after it has been drawn completely, which takes a moment.
    await rider.waitForFunction(() => localStorage.getItem('@zuvo/permission_introduction_v1/rider') === 'seen');
  };
  await startSignedIn(rider, service, 'rider', USERS[0].number);
  await rider.goto('/');
  await signInAgain();
  await appIs(rider, 'background');
  await expect(introduction).toHaveCount(0);
  await appIs(rider, 'active');
  await rider.waitForTimeout(1_000);
  await expect(introduction).toHaveCount(0);
  await signInAgain();
});
