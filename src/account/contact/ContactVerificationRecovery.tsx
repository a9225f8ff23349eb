import { Text } from 'react-native';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { CONTACT_LABEL } from './contactLabel';
import type { ContactKind } from './contactVerificationService';

interface ContactVerificationRecoveryProps {
  kind: ContactKind;
  busy: boolean;
  onBack: () => void;
  onRetry: () => void;
}

/** Shown if the request has expired while it is unknown whether the code that was sent has changed the account. */
export function ContactVerificationRecovery({ kind, busy, onBack, onRetry }: ContactVerificationRecoveryProps) {
  return (
    <AccountEditScreenLayout
      title={CONTACT_LABEL[kind]}
      actionLabel="Kiểm tra kết quả"
      busy={busy}
      onBack={onBack}
      onCancel={onBack}
      onSubmit={onRetry}
    >
      <Text style={APP_TEXT.body}>
        Thời gian nhập mã đã hết. Chưa xác nhận được kết quả cập nhật trước đó. Vui lòng kiểm tra kết quả trước khi gửi
        yêu cầu mới.
      </Text>
    </AccountEditScreenLayout>
  );
}
