/*
 * Builds the page or dialog for changing a phone number or e-mail address around one
 * `useContactEditor`, which supplies the state, the shown text and the proof photo. Typing,
 * sending and leaving go back to that editor. `view.step` picks the content: a spinner or error
 * while loading, the code page, or the form. Both presentations share that content and differ in
 * how the code page takes the form's place.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { extractApiErrorCode, extractFormError, wasRefused } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { REGISTRATION_EMAIL_CONFLICT_CODE } from '@/core/text/validators';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { ProfileReviewStatusIcon } from '@/ui/account/ProfileReviewStatusIcon';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { FieldError } from '@/ui/forms/FormRow';
import { COLORS } from '@/ui/theme/tokens';
import { ContactCodeStep } from './ContactCodeStep';
import type { ContactFieldState } from './contactFieldState';
import { CONTACT_LABEL } from './contactLabel';
import type { ContactKind } from './contactVerificationService';
import { PhoneField } from './PhoneField';
import { SubscriberProofPhotoBlock } from './SubscriberProofPhotoBlock';
import { useContactEditor } from './useContactEditor';

interface ContactFieldEditorProps {
  role: UserRole;
  kind: ContactKind;
  /**
   * Called once: when the value has changed, when the code for a new e-mail address was sent, or when the user leaves.
   */
  onBack: () => void;
  /** A page of its own, or a dialog above a list. */
  presentation?: 'screen' | 'modal';
}

/**
 * Changes the phone number or e-mail address of the account. A change that has begun goes on when the editor closes.
 */
export function ContactFieldEditor({ role, kind, onBack, presentation = 'screen' }: ContactFieldEditorProps) {
  const editor = useContactEditor(role, kind, onBack);
  const { state, view, proof, leave } = editor;
  const error = state.error ? extractFormError(state.error, 'Vui lòng thử lại.') : null;
  const isTaken = extractApiErrorCode(state.error) === REGISTRATION_EMAIL_CONFLICT_CODE;
  useOperationErrorPopup(error, `contact:${role}:${kind}`, undefined, isTaken ? 'OK' : undefined);

  const isRejected = state.phase === 'rejected';
  // The reason of a rejected request comes first, then the text of an error with which the server
  // refused. Other failures, such as a lost connection, say nothing about the value, so the form
  // leaves them to the popup. For an e-mail address, `editor.fault` goes before both; for a phone
  // number, that fault belongs to the photo block.
  const refusal = (isRejected ? state.pending?.reason : null) ?? (wasRefused(state.error) ? error : null);
  const action = editor.sendButton(isRejected ? 'Gửi lại' : 'Gửi duyệt');

  // False unless the step is 'code'. The screen below relies on that to fall through to its own
  // layout.
  const code = view.step === 'code' && <ContactCodeStep editor={editor} kind={kind} />;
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

  // The dialog's layout stays during the code step and takes `code` as alternate content, so both
  // of its cancel handlers lead to `leave`.
  if (presentation === 'modal') {
    return (
      <AccountEditModalLayout
        {...action}
        visible={proof.step !== 'choosing'} // the dialog would cover the camera and its questions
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
  // Here the code page replaces the whole layout, because `ContactOtpEntry` brings its own. `busy`
  // counts only once the value has loaded; until then the form shows its own spinner.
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

interface StatusMarkProps {
  role: UserRole;
  kind: ContactKind;
  state: ContactFieldState;
  isInReview?: boolean;
}

/** Marks a value that was refused, is being checked, is not verified, or is missing. */
function StatusMark({ role, kind, state, isInReview }: StatusMarkProps) {
  // The order matters if several apply: a refusal hides a review, and both hide an unverified
  // address.
  if (state.phase === 'rejected') return <ProfileReviewStatusIcon state="rejected" caption />;
  if (isInReview) return <ProfileReviewStatusIcon state="pending" caption />;
  if (state.unverifiedEmail) {
    return <ProfileReviewStatusIcon state="changed" label="Chưa xác minh" caption captionText="Chưa xác minh" />;
  }
  // A rider may go without an e-mail address, so an empty one gets no mark. An empty phone number,
  // or a driver's empty address, is marked as missing.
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

/**
 * `kind` and `shown` are taken out because the two inputs name the value differently: `national`
 * and `value`. The other props pass through unchanged.
 */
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
