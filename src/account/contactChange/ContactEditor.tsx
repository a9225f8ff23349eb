/*
 * Shows the form for one phone number, with a single button that saves or, after a failed load,
 * reads again. `useFirstPhone` holds the state, and its step decides whether the body is a
 * spinner, the field or empty. Once the hook reports a known phone, the change page replaces this
 * form and takes over the digits typed so far.
 */
import { ActivityIndicator, StyleSheet } from 'react-native';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { COLORS } from '@/ui/theme/tokens';
import { CONTACT_LABEL } from '../contact/contactLabel';
import { PhoneField } from '../contact/PhoneField';
import { RiderPhoneChangeModal } from './RiderPhoneChangeModal';
import { useFirstPhone } from './useFirstPhone';

/** Saves the first phone number of a rider who signed up without one. This needs no code. */
export function ContactEditor({ onBack }: { onBack: () => void }) {
  const { knownPhone, step, ...phone } = useFirstPhone(onBack);
  if (knownPhone) return <RiderPhoneChangeModal typed={phone.national} onClose={onBack} />;

  // The failed step shows no field, so its button must stay enabled even though no complete number
  // is there.
  const hasFailed = step === 'failed';
  return (
    <AccountEditScreenLayout
      title={CONTACT_LABEL.phone}
      actionLabel={hasFailed ? 'Thử lại' : 'Lưu'}
      busy={phone.saving}
      disabled={!hasFailed && !phone.isComplete}
      onSubmit={hasFailed ? phone.refresh : phone.save}
      onBack={onBack}
      onCancel={onBack}
    >
      {step === 'loading' && <ActivityIndicator color={COLORS.primary} style={styles.loading} />}
      {step === 'number' && (
        <PhoneField national={phone.national} onChangeText={phone.type} editable={!phone.saving} focusedOnEntry />
      )}
    </AccountEditScreenLayout>
  );
}

const styles = StyleSheet.create({
  loading: { marginVertical: 24 },
});
