import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useOtpRequestCooldown } from '@/auth/code/useOtpRequestCooldown';
import { useSecondsUntil } from '@/auth/code/useSecondsUntil';
import { extractApiErrorCode, extractFormError, wasRefused } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { useAuthStore } from '@/core/session/authStore';
import { otpRequestKey } from '@/core/signIn/otpRequests';
import { REGISTRATION_EMAIL_CONFLICT_CODE } from '@/core/text/validators';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { FieldError } from '@/ui/forms/FormRow';
import { COLORS } from '@/ui/theme/tokens';
import { ContactOtpEntry } from './ContactOtpEntry';
import { codeResetControl } from './codeWaits';
import type { ContactFieldState } from './contactFieldState';
import { CONTACT_LABEL } from './contactLabel';
import type { ContactKind } from './contactVerificationService';
import { PhoneField } from './PhoneField';
import { SubscriberProofPhotoBlock } from './SubscriberProofPhotoBlock';
import { useContactEditor } from './useContactEditor';

interface ContactFieldEditorProps {
  role: UserRole;
  kind: ContactKind;
  /** Called once: the value has changed, its code is on the way, or the user has given up. */
  onBack: () => void;
  /** A page of its own, or a dialog above a list. */
  presentation?: 'screen' | 'modal';
}

/** Changes the phone number or e-mail address of the account. What is under way goes on when the editor closes. */
export function ContactFieldEditor({ role, kind, onBack, presentation = 'screen' }: ContactFieldEditorProps) {
  const editor = useContactEditor(role, kind, onBack);
  const { state, view, proof, leave } = editor;
  const lockSeconds = useSecondsUntil(state.lockUntil);
  const cooldown = useCodeCooldown(role, kind);
  const retrySeconds = !state.busy && view.canSend && view.value ? cooldown : 0; // an address is removed without a code
  const error = state.error ? extractFormError(state.error, 'Vui lòng thử lại.') : null;
  const isTaken = extractApiErrorCode(state.error) === REGISTRATION_EMAIL_CONFLICT_CODE;
  useOperationErrorPopup(error, `contact:${role}:${kind}`, undefined, isTaken ? 'OK' : undefined);

  const isRejected = state.phase === 'rejected';
  const refusal = (isRejected ? state.pending?.reason : null) ?? (wasRefused(state.error) ? error : null);
  const canLoadAgain = !state.loaded && state.error !== null;
  const action = {
    actionLabel: canLoadAgain ? 'Thử lại' : sendLabel(isRejected, lockSeconds, retrySeconds),
    disabled:
      !canLoadAgain &&
      (view.step !== 'form' || !view.canSend || lockSeconds > 0 || retrySeconds > 0 || proof.step !== null),
    onSubmit: canLoadAgain ? editor.askAgain : editor.send,
  };

  const code = view.step === 'code' && <CodeStep editor={editor} kind={kind} lockSeconds={lockSeconds} />;
  const form =
    view.step === 'loading' ? (
      <>
        {state.busy || !state.error ? <ActivityIndicator color={COLORS.primary} style={styles.loading} /> : null}
        <FieldError text={error ?? undefined} />
      </>
    ) : (
      <View style={styles.form}>
        <StatusMark role={role} kind={kind} state={state} isInReview={view.isInReview} />
        <ContactField
          kind={kind}
          shown={editor.shown}
          editable={!state.busy}
          error={(kind === 'email' ? editor.fault : null) ?? refusal ?? undefined}
          onChangeText={editor.type}
        />
        {kind === 'phone' && !view.isProofKnown && (
          <SubscriberProofPhotoBlock proof={proof} disabled={state.busy} error={editor.fault} />
        )}
      </View>
    );

  if (presentation === 'modal') {
    return (
      <AccountEditModalLayout
        {...action}
        visible={proof.step !== 'choosing'} // the camera and its questions would open below it
        title={CONTACT_LABEL[kind]}
        busy={state.busy && state.loaded}
        allowBackWhileBusy
        onCancel={leave}
        onGiveUp={isRejected ? editor.dismissRefusal : undefined}
        alternateContent={code}
        onAlternateCancel={leave}
      >
        {form}
      </AccountEditModalLayout>
    );
  }
  return (
    code || (
      <AccountEditScreenLayout
        {...action}
        title={CONTACT_LABEL[kind]}
        busy={state.busy && state.loaded}
        allowBackWhileBusy
        onBack={leave}
        onCancel={isRejected ? editor.dismissRefusal : undefined}
      >
        {form}
      </AccountEditScreenLayout>
    )
  );
}

/** Seconds until the account may ask for a code to another number or address. */
function useCodeCooldown(role: UserRole, kind: ContactKind): number {
  const accountId = useAuthStore((state) => state.profile?.id) ?? '';
  return useOtpRequestCooldown(otpRequestKey(kind === 'email' ? 'email' : 'phone-change', role, accountId));
}

function sendLabel(isRejected: boolean, lockSeconds: number, retrySeconds: number): string {
  if (lockSeconds > 0 || retrySeconds > 0) {
    return codeResetControl({ hasCode: false, remainingSeconds: 0, retrySeconds, lockSeconds }).label;
  }
  return isRejected ? 'Gửi lại' : 'Gửi duyệt';
}

interface CodeStepProps {
  editor: ReturnType<typeof useContactEditor>;
  kind: ContactKind;
  lockSeconds: number;
}

function CodeStep({ editor, kind, lockSeconds }: CodeStepProps) {
  const { busy, phase, pending, target } = editor.state;
  const remainingSeconds = useSecondsUntil(pending?.expiresAt ?? 0);
  const retrySeconds = useSecondsUntil(pending?.retryAt ?? 0);
  return (
    <ContactOtpEntry
      kind={kind}
      target={target}
      code={editor.code}
      busy={busy}
      disabled={remainingSeconds === 0}
      recovering={phase === 'uncertain' || !pending}
      hasCode={pending !== null}
      remainingSeconds={remainingSeconds}
      retrySeconds={retrySeconds}
      lockSeconds={lockSeconds}
      allowBackWhileBusy
      onBack={editor.leave}
      onChangeCode={editor.typeCode}
      onReset={editor.askAgain}
    />
  );
}

interface StatusMarkProps {
  role: UserRole;
  kind: ContactKind;
  state: ContactFieldState;
  isInReview?: boolean;
}

/** Why the value needs the user, or an operator, if it does. */
function StatusMark({ role, kind, state, isInReview }: StatusMarkProps) {
  if (state.phase === 'rejected') return <ProfileReviewStatusIcon state="rejected" caption />;
  if (isInReview) return <ProfileReviewStatusIcon state="pending" caption />;
  if (state.unverifiedEmail) {
    return <ProfileReviewStatusIcon state="changed" label="Chưa xác minh" caption captionText="Chưa xác minh" />;
  }
  const mayBeEmpty = role === 'rider' && kind === 'email';
  if (state.current || mayBeEmpty) return null;
  return <ProfileReviewStatusIcon state="missing" label="Cần bổ sung" caption captionText="Cần bổ sung" />;
}

interface ContactFieldProps {
  kind: ContactKind;
  shown: string;
  editable: boolean;
  error?: string;
  onChangeText: (text: string) => void;
}

function ContactField({ kind, shown, ...field }: ContactFieldProps) {
  if (kind === 'phone') return <PhoneField {...field} national={shown} />;
  return (
    <AccountEditTextField
      {...field}
      label={CONTACT_LABEL.email}
      showLabel={false}
      value={shown}
      maxLength={255}
      keyboardType="email-address"
      autoCapitalize="none"
      autoComplete="email"
      autoCorrect={false}
    />
  );
}

const styles = StyleSheet.create({
  loading: { marginVertical: 24 },
  form: { gap: 8 },
});
