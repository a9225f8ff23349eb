/*
 * Leads through a phone change by rendering whichever page fits the editor's state: recovery, code
 * entry or the number form. `useContactEditor` owns the state and the requests, and this page only
 * maps them to views and shows errors as a popup. The back and cancel buttons call the editor's
 * `leave`, while `onBack` itself is handed to the editor.
 */
import { ActivityIndicator, StyleSheet } from 'react-native';
import { useSecondsUntil } from '@/auth/code/useSecondsUntil';
import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { COLORS } from '@/ui/theme/tokens';
import { ContactCodeStep } from '../contact/ContactCodeStep';
import { ContactVerificationRecovery } from '../contact/ContactVerificationRecovery';
import type { ContactFieldState } from '../contact/contactFieldState';
import { CONTACT_LABEL } from '../contact/contactLabel';
import { PhoneField } from '../contact/PhoneField';
import { useContactEditor } from '../contact/useContactEditor';

interface PhoneChangePageProps {
  role: UserRole;
  /** Called once: when the account has its new number, or when the user leaves. */
  onBack: () => void;
  onHelp?: () => void;
  /** Stands above the number. */
  heading?: string;
}

/** Moves an account to another phone number, like `ContactFieldEditor`, but without a photo of who owns the number. */
export function PhoneChangePage({ role, onBack, onHelp, heading }: PhoneChangePageProps) {
  const editor = useContactEditor(role, 'phone', onBack, { needsProof: false });
  const { state, view, leave } = editor;
  const { phase, pending, busy } = state;
  // Without a pending change the end is 0, so the recovery check below also asks for `pending`;
  // otherwise a missing request would look like one that has run out.
  const requestSeconds = useSecondsUntil(pending?.requestEndsAt ?? 0);
  useOperationErrorPopup(state.error ? extractFormError(state.error, failureText(state)) : null);

  // This stands before the code step, so that an unclear result leads to recovery once the request
  // has run out. While the request still has time left, the checks below decide instead.
  if (phase === 'uncertain' && pending && requestSeconds === 0) {
    return <ContactVerificationRecovery kind="phone" busy={busy} onBack={leave} onRetry={editor.askAgain} />;
  }
  if (view.step === 'code' || view.isInReview) return <ContactCodeStep editor={editor} kind="phone" />;
  return (
    <AccountEditScreenLayout
      {...editor.sendButton('Xác minh')}
      title={CONTACT_LABEL.phone}
      busy={busy && state.loaded}
      onBack={leave}
      onCancel={leave}
      onHelp={onHelp}
      contentHeading={view.step === 'form' ? heading : undefined}
    >
      {view.step === 'form' ? (
        <PhoneField national={editor.shown} onChangeText={editor.type} editable={!busy} focusedOnEntry />
      ) : (
        !state.error && <ActivityIndicator color={COLORS.primary} style={styles.loading} />
      )}
    </AccountEditScreenLayout>
  );
}

/** The text for an error that has none. */
function failureText({ loaded, pending }: ContactFieldState): string {
  // The order matters: before the first load succeeds `pending` says nothing about what failed.
  // Once loaded, a pending request means that the update failed, and none means that no code could
  // be requested.
  if (!loaded) return 'Chưa tải được thông tin số điện thoại.';
  return pending ? 'Chưa cập nhật được số điện thoại. Vui lòng thử lại.' : 'Chưa gửi được yêu cầu cấp mã.';
}

const styles = StyleSheet.create({
  loading: { marginVertical: 24 },
});
