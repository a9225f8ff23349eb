import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { Button } from '@/ui/controls/Button';
import { ClearTextButton } from '@/ui/controls/ClearTextButton';
import { HeaderToast } from '@/ui/controls/HeaderToast';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { SmallActionPressable } from '@/ui/controls/SmallActionPressable';
import { SwipeConfirmButton } from '@/ui/controls/SwipeConfirmButton';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group } from '../Group';

export default function ControlsPage() {
  return <GalleryNavigator title="Nút và hộp thoại" screen={Controls} />;
}

function Controls() {
  const [on, setOn] = useState(true);
  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.page}>
        <Group title="Nút">
          <Button title="Đặt xe" />
          <Button title="Đặt xe ngay" modern icon="car-outline" />
          <Button title="Đang đặt xe" loading />
          <Button title="Chưa thể đặt xe" disabled />
          <Button title="Huỷ chuyến" variant="danger" />
          <Button title="Xem lại điểm đón" variant="outline" icon="location-outline" />
          <Button title="Đang kiểm tra" variant="outline" loading />
          <Button title="Để sau" variant="neutral" modern />
          <Button title="Gửi lại mã xác minh" variant="text" />
          <Button
            title="Tiếp tục đặt xe và gửi thông báo cho người thân về hành trình của bạn"
            icon="share-social-outline"
            style={{ height: 40 }}
          />
          <View style={styles.buttons}>
            <Button title="Huỷ" variant="neutral" modern style={styles.share} />
            <Button title="Xác nhận điểm đón" modern style={styles.share} />
          </View>
        </Group>

        <Group title="Vuốt để xác nhận">
          <Swipes />
        </Group>

        <Group title="Công tắc, nút nhỏ">
          <View style={styles.row}>
            <AppSwitch value={on} onValueChange={setOn} aria-label="Nhận chuyến" />
            <AppSwitch value={!on} onValueChange={(value) => setOn(!value)} aria-label="Im lặng" />
            <AppSwitch value disabled aria-label="Đã khoá" />
            <SmallActionPressable role="button" aria-label="Vị trí của tôi" style={styles.round}>
              <AppIcon name="locate" size={22} />
            </SmallActionPressable>
            <ClearTextButton onPress={() => setOn(false)} />
          </View>
        </Group>

        <Group title="Hộp thoại">
          <Dialog />
        </Group>
      </ScrollView>
      <Toasts />
    </View>
  );
}

function Swipes() {
  const [said, setSaid] = useState('Chưa xác nhận');
  return (
    <>
      <Text>{said}</Text>
      <SwipeConfirmButton title="Đã đến điểm đón" onConfirm={() => setSaid('Đã xác nhận')} />
      <SwipeConfirmButton
        title="Bắt đầu chuyến đi"
        presentation="rider"
        onConfirm={() => new Promise((resolve) => setTimeout(() => resolve(false), 800))}
      />
      <SwipeConfirmButton title="Hoàn thành chuyến" loading onConfirm={() => setSaid('Không thể')} />
      <SwipeConfirmButton title="Đã lấy hàng và kiểm tra đủ kiện" disabled onConfirm={() => setSaid('Không thể')} />
    </>
  );
}

function Dialog() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button title="Mở hộp thoại" variant="outline" onPress={() => setOpen(true)} />
      <AppModal visible={open} transparent animationType="fade" onRequestClose={() => setOpen(false)}>
        <View style={styles.dim}>
          <ModalSurface style={styles.card}>
            <Text style={APP_TEXT.heading}>Tài xế đang đến điểm đón của bạn</Text>
            <Text style={APP_TEXT.body}>
              Vui lòng đợi ở phía trước cổng chính toà nhà, số 12 đường Nguyễn Thị Minh Khai, phường Đa Kao, Quận 1,
              Thành phố Hồ Chí Minh.
            </Text>
            <Button title="Đã hiểu" modern onPress={() => setOpen(false)} />
          </ModalSurface>
        </View>
      </AppModal>
    </>
  );
}

const TOASTS = {
  warning: ['warning-outline', 'Tài xế đã huỷ chuyến. Hệ thống đang tìm tài xế khác ở gần bạn.'],
  success: ['checkmark-circle-outline', 'Đã đổi điểm trả khách.'],
  info: ['information-circle-outline', 'Tài xế còn cách bạn 500 m.'],
} as const;

function Toasts() {
  const [shown, setShown] = useState<{ variant: keyof typeof TOASTS; ticket: number } | null>(null);
  const [icon, text] = TOASTS[shown?.variant ?? 'info'];
  return (
    <>
      <View style={[styles.row, styles.toastButtons]}>
        {(['warning', 'success', 'info'] as const).map((variant) => (
          <Button
            key={variant}
            title={variant}
            variant="neutral"
            style={styles.share}
            onPress={() => setShown({ variant, ticket: Date.now() })}
          />
        ))}
      </View>
      <HeaderToast
        visible={shown !== null}
        ticket={shown?.ticket}
        variant={shown?.variant}
        onHide={() => setShown(null)}
      >
        <AppIcon name={icon} color={COLORS.text} />
        <Text style={styles.toastText}>{text}</Text>
      </HeaderToast>
    </>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  page: { padding: 16, gap: 24 },
  buttons: { flexDirection: 'row', gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  share: { flex: 1 },
  round: {
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: COLORS.primaryLight,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dim: { flex: 1, justifyContent: 'center', backgroundColor: 'rgba(0,0,0,0.45)' },
  card: { ...APP_SURFACE.card, padding: 16, gap: 12 },
  toastButtons: { padding: 12, borderTopWidth: 1, borderTopColor: COLORS.border },
  toastText: { flex: 1, color: COLORS.text },
});
