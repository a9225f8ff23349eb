import { ActivityIndicator, StyleSheet } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import type { UserProfile } from '@/core/session/sessionTypes';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { COLORS } from '@/ui/theme/tokens';
import { ContactOtpEntry } from '../contact/ContactOtpEntry';
import { ContactVerificationRecovery } from '../contact/ContactVerificationRecovery';
import { codeResetControl } from '../contact/codeWaits';
import { CONTACT_LABEL } from '../contact/contactLabel';
import { PhoneField } from '../contact/PhoneField';
import { usePhoneChange } from './usePhoneChange';

interface PhoneChangePageProps {
  role: UserRole;
  /** What the user has entered already: the digits behind "+84". */
  typed?: string;
  /** The account has its new number, and the app goes on in a new session. */
  onChanged: (profile: UserProfile) => void;
  onBack: () => void;
  onHelp?: () => void;
  /** Stands above the number. */
  heading?: string;
}

/** Moves an account to another phone number: the number, the code that proves it, and a code whose result is unknown. */
export function PhoneChangePage({ role, typed, onChanged, onBack, onHelp, heading }: PhoneChangePageProps) {
  const phone = usePhoneChange(role, onChanged, typed);
  const { step, busy, change, waits } = phone;

  if (step === 'unsettled') {
    return <ContactVerificationRecovery kind="phone" busy={busy} onBack={onBack} onRetry={phone.askAgain} />;
  }
  if (step === 'code' && change) {
    return (
      <ContactOtpEntry
        {...waits}
        kind="phone"
        target={change.phone}
        code={phone.code}
        busy={busy}
        disabled={false}
        onBack={onBack}
        onChangeCode={phone.typeCode}
        onReset={phone.askAgain}
      />
    );
  }
  const hasFailed = step === 'failed';
  const isWaiting = waits.retrySeconds > 0;
  return (
    <AccountEditScreenLayout
      title={CONTACT_LABEL.phone}
      actionLabel={hasFailed ? 'Thử lại' : isWaiting ? codeResetControl(waits).label : 'Xác minh'}
      busy={busy && step === 'number'}
      disabled={!hasFailed && !phone.canRequest}
      onSubmit={hasFailed ? phone.load : phone.requestCode}
      onBack={onBack}
      onCancel={onBack}
      onHelp={onHelp}
      contentHeading={step === 'number' ? heading : undefined}
    >
      {step === 'loading' && <ActivityIndicator color={COLORS.primary} style={styles.loading} />}
      {step === 'number' && (
        <PhoneField national={phone.national} onChangeText={phone.type} editable={!busy} focusedOnEntry />
      )}
    </AccountEditScreenLayout>
  );
}

const styles = StyleSheet.create({
  loading: { marginVertical: 24 },
});
