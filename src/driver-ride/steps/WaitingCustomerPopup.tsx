import { useEffect } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useLatest } from '@/platform/useLatest';
import { Dialog } from '@/ui/controls/Dialog';
import { APP_TEXT } from '@/ui/theme/appTheme';

const SHOWN_FOR_MS = 15_000;

interface Props {
  visible: boolean;
  /** The driver goes on waiting, or has not answered for 15 seconds. */
  onWait: () => void;
  onCancelRide: () => void;
}

/** If the rider does not come, the driver can cancel the ride free of charge here. */
export function WaitingCustomerPopup({ visible, onWait, onCancelRide }: Props) {
  const answers = [
    { title: 'Tiếp tục đợi', variant: 'neutral', onPress: onWait },
    { title: 'Huỷ chuyến', variant: 'danger', onPress: onCancelRide },
  ] as const;
  return (
    <Dialog
      visible={visible}
      title="Khách chưa đến?"
      icon="time-outline"
      maxWidth={380}
      answers={answers}
      onClose={onWait}
    >
      <Message onTimeUp={onWait} />
    </Dialog>
  );
}

/** Its time is counted from when it is drawn, because the popup may have to wait until another one has closed. */
function Message({ onTimeUp }: { onTimeUp: () => void }) {
  const timeUp = useLatest(onTimeUp);
  useEffect(() => {
    const timer = setTimeout(() => timeUp.current(), SHOWN_FOR_MS);
    return () => clearTimeout(timer);
  }, [timeUp]);
  return <Text style={styles.message}>Đã chờ đủ 20 phút. Có thể huỷ miễn phí.</Text>;
}

const styles = StyleSheet.create({ message: { ...APP_TEXT.body, textAlign: 'center' } });
