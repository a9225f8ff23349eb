/*
 * Lays out the two steps of the driver's sign-up and connects them to `useDriverRegistrationForm`,
 * which owns the draft, the step, the errors and the sending. The route supplies the phone number,
 * and each number gets a form of its own. The footer button calls `form.next` in both steps, and
 * the inputs report to `form.update`. The consent box belongs to the second step only.
 */
import { StyleSheet, Text } from 'react-native';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { RegistrationLegalStep } from '@/legal/RegistrationLegalStep';
import { Button } from '@/ui/controls/Button';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { AuthNavigation, AuthScreenProps } from '../authNavigation';
import { RegistrationEntryLayout } from '../entry/RegistrationEntryLayout';
import { basicDriverDraft } from './basicDriverDraft';
import { DriverBasicRegistrationFields } from './DriverBasicRegistrationFields';
import { useDriverRegistrationForm } from './useDriverRegistrationForm';

/** The sign-up form of a driver. */
export function DriverRegisterCategoryScreen({ navigation, route }: AuthScreenProps<'DriverRegisterCategory'>) {
  // A missing number becomes an empty text. The number is also the `key`, so another number mounts
  // a new form and no state of the previous applicant carries over.
  const phone = route.params?.phone?.trim() ?? '';
  return <RegistrationForm key={phone} phone={phone} navigation={navigation} />;
}

/**
 * Indexed by `step`, which counts from 0; the progress line adds 1, so step 0 reads 'Bước 1/2'.
 */
const STEP_TITLES = ['Khu vực và phương tiện', 'Thông tin cá nhân'];
/**
 * Shown while the hook has no draft yet. The fields are disabled then, so nothing can be typed
 * into it. The object is shared by all forms and must not be changed.
 */
const EMPTY_DRAFT = basicDriverDraft();

const CONSENT_LINKS = [
  { label: 'Điều khoản', url: PUBLIC_WEB_LINKS.driverTerms },
  { label: 'Chính sách quyền riêng tư', url: PUBLIC_WEB_LINKS.driverPrivacy },
];

/**
 * `locked` and a missing draft block both the fields and the button. `pendingAttempt` blocks the
 * fields but leaves the button usable, so the driver can continue that attempt but not edit its
 * data.
 */
function RegistrationForm({ phone, navigation }: { phone: string; navigation: AuthNavigation }) {
  const form = useDriverRegistrationForm(navigation, phone);
  const { draft, step, errors, locked, pendingAttempt } = form;
  // Applies only without a pending attempt, which has a title of its own in either step.
  const buttonTitle = step === 0 ? 'Tiếp tục' : 'Tạo tài khoản';

  return (
    <RegistrationEntryLayout
      title={STEP_TITLES[step]}
      registrationSupport
      busy={locked}
      onBack={form.back}
      scrollRequest={form.scrollRequest}
      footer={
        <Button
          title={pendingAttempt ? 'Tiếp tục đăng ký' : buttonTitle}
          modern
          loading={form.sending}
          disabled={locked || !draft}
          onPress={form.next}
        />
      }
    >
      <Text style={styles.progress}>Bước {step + 1}/2</Text>
      <DriverBasicRegistrationFields
        step={step}
        value={draft ?? EMPTY_DRAFT}
        errors={errors}
        disabled={locked || !draft || pendingAttempt}
        onChange={form.update}
      />
      {step === 1 && (
        <KeyboardFormAnchor id="accepted" style={styles.consent}>
          <RegistrationLegalStep
            flat
            accepted={form.accepted}
            acceptanceLabel="Tôi xác nhận thông tin đúng và đồng ý điều khoản, chính sách quyền riêng tư."
            onToggle={form.toggleAccepted}
            links={CONSENT_LINKS}
            error={Boolean(errors.accepted)}
            errorMessage={errors.accepted}
          />
        </KeyboardFormAnchor>
      )}
    </RegistrationEntryLayout>
  );
}

const styles = StyleSheet.create({
  progress: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.muted, marginBottom: SPACING.lg },
  consent: { marginBottom: SPACING.sm },
});
