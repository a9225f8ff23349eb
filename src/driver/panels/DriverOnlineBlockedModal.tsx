import { StyleSheet, Text } from 'react-native';
import { ACCOUNT_SUPPORT_EMAIL } from '@/legal/operatorProfile';
import { Dialog } from '@/ui/controls/Dialog';
import { APP_TEXT } from '@/ui/theme/appTheme';
import type { OnlineBlock } from './onlineBlocks';

interface Props extends OnlineBlock {
  visible: boolean;
  onClose: () => void;
  /** Opens the page where the driver can solve the problem. */
  onOpen: () => void;
}

const TEXTS = {
  profile: { title: 'Bổ sung hồ sơ', open: 'Bổ sung hồ sơ' },
  wallet: { title: 'Cần nạp tiền vào ví', open: 'Nạp ví' },
};

/** Tells a driver what keeps them offline, and leads to the screen that changes it. */
export function DriverOnlineBlockedModal({ visible, kind, reason, onClose, onOpen }: Props) {
  const { title, open } = TEXTS[kind];
  const answers = [
    { title: 'Để sau', variant: 'neutral', onPress: onClose },
    { title: open, onPress: onOpen },
  ] as const;
  return (
    <Dialog visible={visible} title={title} answers={answers} onClose={onClose}>
      <Text style={styles.reason}>{reason}</Text>
      {kind === 'profile' && (
        <Text selectable style={styles.support}>
          Hỗ trợ: {ACCOUNT_SUPPORT_EMAIL}
        </Text>
      )}
    </Dialog>
  );
}

const styles = StyleSheet.create({
  reason: { ...APP_TEXT.body, textAlign: 'center' },
  support: { ...APP_TEXT.muted, textAlign: 'center' },
});
