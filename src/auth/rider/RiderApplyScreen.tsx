/*
 * Shows the sign-up form of a rider and connects three hooks: one holds the state of the running
 * action, one the fields with their draft, and one sends the registration. Changes go from the
 * inputs to the form hook and come back as values and errors. Until the stored draft is restored,
 * a spinner takes the place of the fields and the button is disabled, so nothing can be typed that
 * the restored draft would overwrite. While the action is busy, fields, consent and button are
 * locked together.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { RegistrationLegalStep } from '@/legal/RegistrationLegalStep';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { KycSectionCard } from '@/ui/forms/KycSectionCard';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { COLORS, FONT_SIZE, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { AuthScreenProps } from '../authNavigation';
import { AuthScreenShell, authFormStyles } from '../code/AuthScreenShell';
import { RegistrationReferralField } from '../registration/RegistrationReferralField';
import { TextLink } from '../TextLink';
import { type RiderApplicationFormState, useRiderApplicationForm } from './useRiderApplicationForm';
import { useRiderSubmission } from './useRiderSubmission';

type Props = AuthScreenProps<'RiderApply'>;

/** The form with which a new rider creates an account. */
export function RiderApplyScreen(props: Props) {
  // A missing number becomes an empty string, which is no valid phone, so the form then shows an
  // editable phone field.
  const routePhone = props.route.params?.phone?.trim() ?? '';
  // The number is also the key: another number mounts a new form with fresh state and its own
  // draft, instead of carrying over what was entered for the last one.
  return <RiderApplication key={routePhone} navigation={props.navigation} routePhone={routePhone} />;
}

/**
 * With an editable phone the way back is in the header. With a fixed number the header has none,
 * and the link beside the number calls the same returnToPhoneEntry.
 */
function RiderApplication({ navigation, routePhone }: Pick<Props, 'navigation'> & { routePhone: string }) {
  const action = useScreenAction('rider-registration', { allowAnonymous: true });
  // The hooks build on each other in this order: the form needs the busy state for its lock, and
  // the submission needs both the action and the form.
  const form = useRiderApplicationForm({ navigation, routePhone, isLocked: action.busy });
  const { submitRegistration, isSending } = useRiderSubmission({ navigation, action, form });
  const locked = action.busy;

  return (
    <AuthScreenShell
      backLabel="‹ Đăng nhập"
      onBack={form.isPhoneFixed ? undefined : form.returnToPhoneEntry}
      registrationSupport
      scrollContentKey="registration"
      scrollRequest={form.scrollRequest}
      footer={
        <Button
          modern
          title="Đăng ký"
          loading={isSending}
          disabled={locked || !form.isReady}
          onPress={submitRegistration}
        />
      }
    >
      {form.isReady ? (
        <>
          <AccountFields form={form} locked={locked} />
          <KeyboardFormAnchor id="field:acceptedLegal" style={styles.consent}>
            <View pointerEvents={locked ? 'none' : 'auto'}>
              <RegistrationLegalStep
                flat
                accepted={form.values.acceptedLegal}
                acceptanceLabel="Tôi đồng ý với Điều khoản sử dụng và Chính sách quyền riêng tư của zuvo."
                onToggle={form.toggleConsent}
                links={LEGAL_LINKS}
                error={Boolean(form.errors.acceptedLegal)}
                errorMessage={form.errors.acceptedLegal}
              />
            </View>
          </KeyboardFormAnchor>
        </>
      ) : (
        <ActivityIndicator color={COLORS.primary} style={styles.spinner} />
      )}
    </AuthScreenShell>
  );
}

/**
 * Read only when the form renders, after the whole module has been evaluated, so it can stand
 * below its use. As a constant it also stays the same array on each render.
 */
const LEGAL_LINKS = [
  { label: 'Điều khoản sử dụng', url: PUBLIC_WEB_LINKS.riderTerms },
  { label: 'Chính sách quyền riêng tư', url: PUBLIC_WEB_LINKS.riderPrivacy },
];

interface FieldsProps {
  form: RiderApplicationFormState;
  locked: boolean;
}

/**
 * Each anchor id is "field:" and a name from FIELDS in the form hook. focusField builds the same
 * string when check or refuse points to a field, so an id and its name have to change together.
 */
function AccountFields({ form, locked }: FieldsProps) {
  const { values, errors, isPhoneFixed } = form;
  // One ref serves the first input that can be typed into: the phone if it is editable, otherwise
  // the display name.
  const firstInput = useEntryInputFocus(!locked);

  return (
    <KycSectionCard flat title="Thông tin tài khoản" interactionDisabled={locked}>
      <KeyboardFormAnchor id="field:phone">
        {isPhoneFixed ? (
          <FixedPhone form={form} locked={locked} />
        ) : (
          <FormField
            inputRef={firstInput}
            label="Số điện thoại"
            required
            value={values.phone}
            onChangeText={form.changePhone}
            editable={!locked}
            error={errors.phone}
            keyboardType="number-pad"
            autoComplete="tel"
          />
        )}
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="field:applicantName">
        <FormField
          inputRef={isPhoneFixed ? firstInput : undefined}
          label="Tên hiển thị"
          required
          value={values.applicantName}
          onChangeText={form.changeName}
          editable={!locked}
          error={errors.applicantName}
          placeholder="Nguyễn Văn An"
          autoComplete="name"
          maxLength={255}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="field:email">
        <FormField
          label="Gmail (không bắt buộc)"
          value={values.email}
          onChangeText={form.changeEmail}
          editable={!locked}
          error={errors.email}
          placeholder="tenban@gmail.com"
          keyboardType="email-address"
          autoComplete="email"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={255}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="field:referralCode">
        <RegistrationReferralField
          value={values.referralCode}
          checking={locked}
          error={errors.referralCode}
          onChange={form.changeReferralCode}
        />
      </KeyboardFormAnchor>
    </KycSectionCard>
  );
}

/**
 * Takes the place of the phone input when the form was opened for a valid number. Draft and form
 * state belong to that number, so it is changed through the phone entry and not here. The error
 * has its own text because check and refuse can also report the phone when there is no input to
 * show it.
 */
function FixedPhone({ form, locked }: FieldsProps) {
  // Formatted for display only; the form keeps the number as it was.
  const phone = formatVietnamPhone(form.values.phone);
  return (
    <View style={styles.phoneBlock}>
      <View style={styles.phoneRow}>
        <Text aria-label={`Số điện thoại ${phone}`} style={styles.phone}>
          {phone}
        </Text>
        <TextLink title="Đổi số" disabled={locked} onPress={form.returnToPhoneEntry} />
      </View>
      {form.errors.phone && (
        <AnnouncedText style={[authFormStyles.error, styles.phoneError]}>{form.errors.phone}</AnnouncedText>
      )}
    </View>
  );
}

/**
 * phoneError comes after the shared error style in the list, so its zero margins win, and
 * phoneBlock alone sets the distance to the next field.
 */
const styles = StyleSheet.create({
  spinner: { marginVertical: SPACING.xxl },
  consent: { marginBottom: SPACING.sm },
  phoneBlock: { marginBottom: SPACING.md },
  phoneRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  phone: {
    fontSize: FONT_SIZE.titleLg,
    fontWeight: FONT_WEIGHT.semibold,
    color: COLORS.textStrong,
    fontVariant: ['tabular-nums'],
  },
  phoneError: { marginTop: 0, marginBottom: 0 },
});
