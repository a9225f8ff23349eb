/*
 * Shows the driver's dialogs and the rating summary without an account or a ride. Buttons set a
 * single state that decides which dialog is visible, and every way out of a dialog sets it back to
 * null. The summaries get fixed data and do not depend on that state.
 */
import { useState } from 'react';
import { DriverProfileSummary } from '@/driver/account/DriverProfileSummary';
import { DriverOnlineBlockedModal } from '@/driver/panels/DriverOnlineBlockedModal';
import { WaitingCustomerPopup } from '@/driver-ride/steps/WaitingCustomerPopup';
import { Button } from '@/ui/controls/Button';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function DriverPage() {
  return <GalleryNavigator title="Tài xế" screen={Driver} />;
}

/**
 * Passed for both kinds of the blocked dialog, so the wallet case shows this text about missing
 * papers as well.
 */
const REASON = 'Hồ sơ còn thiếu giấy đăng ký xe và ảnh chân dung. Bổ sung để bật hoạt động và nhận chuyến.';

/**
 * Has no ratingFeedback of its own; each summary adds the one it is to show.
 */
const DRIVER = { id: '1', name: 'Trần Văn Hùng', referralCode: 'VANHUNG6', autoAcceptEnabled: false };
const PRAISED = {
  totalRatings: 9,
  likeCount: 1234,
  categories: [
    { tag: 'friendly', label: 'Tài xế thân thiện', count: 8, liked: true },
    { tag: 'safe', label: 'Tài xế tuân thủ an toàn giao thông', count: 2, liked: true },
  ],
};

function Driver() {
  // One value instead of three flags, so two dialogs can never be open together. 'profile' and
  // 'wallet' open the same modal and differ only in its kind.
  const [open, setOpen] = useState<'waiting' | 'profile' | 'wallet' | null>(null);
  const close = () => setOpen(null);
  // The three summaries cover a praised driver, one with zero ratings and no categories at all,
  // and no driver.
  return (
    <Groups>
      <Group title="Hộp thoại">
        <Button title="Khách chưa đến" onPress={() => setOpen('waiting')} />
        <Button title="Thiếu hồ sơ" onPress={() => setOpen('profile')} />
        <Button title="Thiếu tiền" onPress={() => setOpen('wallet')} />
      </Group>
      <Group title="Đánh giá của khách">
        <DriverProfileSummary driver={{ ...DRIVER, ratingFeedback: PRAISED }} />
        <DriverProfileSummary driver={{ ...DRIVER, ratingFeedback: { totalRatings: 0, likeCount: 0 } }} />
        <DriverProfileSummary driver={null} />
      </Group>
      <WaitingCustomerPopup visible={open === 'waiting'} onWait={close} onCancelRide={close} />
      <DriverOnlineBlockedModal
        visible={open === 'profile' || open === 'wallet'}
        kind={open === 'wallet' ? 'wallet' : 'profile'}
        reason={REASON}
        onClose={close}
        onOpen={close}
      />
    </Groups>
  );
}
