/*
 * Asks for a tick on the driver policies and stores the consent before it lets the driver go on.
 * Accepting without the tick opens a reminder; accepting with it writes to the phone first and
 * navigates only if that worked. Declining returns to the login and stores nothing. While the
 * reminder is open, a shared flag makes both the accept button and the checkbox do nothing.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { acceptDriverPrivacyLocal } from '@/core/session/driverPrivacyAcceptance';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { RegistrationLegalStep } from '@/legal/RegistrationLegalStep';
import { DRIVER_PRIVACY_POLICY_TITLE } from '@/legal/texts/driverPrivacyTitle';
import { Button } from '@/ui/controls/Button';
import { SPACING } from '@/ui/theme/tokens';
import type { AuthScreenProps } from '../authNavigation';
import { AuthScreenShell } from '../code/AuthScreenShell';

const LINKS = [
  { label: 'Thỏa thuận đối tác tài xế', url: PUBLIC_WEB_LINKS.driverTerms },
  { label: 'Chính sách quyền riêng tư', url: PUBLIC_WEB_LINKS.driverPrivacy },
];

/** Asks a driver for consent before signing in or up, and remembers it on the phone. */
export function DriverPrivacyConsentScreen({ navigation, route }: AuthScreenProps<'DriverPrivacyConsent'>) {
  // A route without this parameter counts as a login.
  const nextIntent = route.params?.nextIntent ?? 'login';
  const identity = `driver-consent:${nextIntent}`;
  const beginRequest = useFocusedRequestScope(identity, true);
  const action = useScreenAction(identity, { allowAnonymous: true });
  const [accepted, setAccepted] = useState(false);
  // A ref rather than state, because the handlers must see the new value at once and nothing on
  // the screen is drawn from it.
  const reminderOpen = useRef(false);

  // The open reminder is checked first, so repeated taps can't queue a second one. Then the tick
  // is checked, and only after that does the action start.
  const accept = () => {
    if (reminderOpen.current) return;
    if (!accepted) return remind();
    return action.run(async ({ leave }) => {
      // A failed write becomes `false` instead of an error. The action then ends normally, the
      // button is free again and the driver stays on this screen.
      const isStored = await acceptDriverPrivacyLocal().then(
        () => true,
        () => false, // the box stays ticked for another try
      );
      if (!isStored) return;
      // Registration is opened on top of this screen, so going back returns here. For a login,
      // `popTo` goes back to a `Login` already in the stack and hands it the driver role.
      leave(() => {
        if (nextIntent === 'register') navigation.navigate('RegistrationPhone');
        else navigation.popTo('Login', { role: 'driver' });
      });
    });
  };

  // The flag is raised after the scope check, because returning early with it raised would leave
  // the button and the checkbox dead. It is lowered once the alert has finished.
  const remind = async () => {
    const isCurrent = beginRequest();
    if (!isCurrent) return;
    reminderOpen.current = true;
    const text = 'Bạn cần đồng ý với chính sách trước khi tiếp tục.';
    await showQueuedAlert('Xác nhận chính sách', text, { isCurrent });
    reminderOpen.current = false;
  };

  const decline = () => navigation.popTo('Login');

  return (
    <AuthScreenShell
      registrationSupport
      backLabel="‹ Quay lại"
      onBack={decline}
      footer={
        <View style={styles.buttons}>
          <Button modern title="Đồng ý và tiếp tục" loading={action.busy} onPress={accept} />
          <Button title="Không đồng ý" variant="text" disabled={action.busy} onPress={decline} />
        </View>
      }
    >
      <RegistrationLegalStep
        title={DRIVER_PRIVACY_POLICY_TITLE}
        accepted={accepted}
        acceptanceLabel="Tôi đồng ý với Chính sách quyền riêng tư và Thỏa thuận đối tác tài xế."
        onToggle={() => {
          if (!reminderOpen.current) setAccepted(!accepted);
        }}
        links={LINKS}
      />
    </AuthScreenShell>
  );
}

const styles = StyleSheet.create({ buttons: { gap: SPACING.sm } });
