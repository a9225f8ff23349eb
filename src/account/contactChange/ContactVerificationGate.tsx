/*
 * Holds its children back until the last contact change request has been read and turns out not to
 * be refused. `useRefusedChange` supplies the request and the actions. Until there is an answer
 * the user sees the loading or retry view, and for a refused request a card with the reason and a
 * button to acknowledge it.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { Button } from '@/ui/controls/Button';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { FieldError } from '@/ui/forms/FormRow';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { CONTACT_LABEL } from '../contact/contactLabel';
import type { ContactKind } from '../contact/contactVerificationService';
import { useRefusedChange } from './useRefusedChange';

interface ContactVerificationGateProps {
  role: UserRole;
  kind: ContactKind;
  onBack: () => void;
  /** The page that the user wanted to open. */
  children: ReactNode;
}

/**
 * If the last change was refused, the user first reads why and acknowledges it. Only then can they enter another value.
 */
export function ContactVerificationGate({ role, kind, onBack, children }: ContactVerificationGateProps) {
  const { request, error, busy, load, acknowledge } = useRefusedChange(role, kind, onBack);
  // Here `undefined` means that nothing has been read yet and `null` that there is no request.
  // Without the first check, `undefined?.status` would also differ from 'REJECTED', and the page
  // would open before the answer is known.
  if (request !== undefined && request?.status !== 'REJECTED') return children;

  return (
    <AccountEditScreenLayout title={CONTACT_LABEL[kind]} onBack={onBack} onCancel={onBack}>
      {request ? (
        <View style={styles.card}>
          <Text role="heading" style={APP_TEXT.heading}>
            Yêu cầu bị từ chối
          </Text>
          {request.rejectionReason ? <Text style={APP_TEXT.body}>{request.rejectionReason}</Text> : null}
          <FieldError text={error ?? undefined} />
          <Button modern title="Đã hiểu" loading={busy} onPress={acknowledge} />
        </View>
      ) : (
        <LoadingOrFailed failed={error !== null} retrying={busy} onRetry={load} text={error} />
      )}
    </AccountEditScreenLayout>
  );
}

const styles = StyleSheet.create({ card: { ...APP_SURFACE.card, padding: SPACING.lg, gap: SPACING.md } });
