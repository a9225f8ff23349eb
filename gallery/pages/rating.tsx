/*
 * Shows the like or dislike form in several starting states, and the referral QR code as a card
 * and as a dialog. The forms share one stand-alone submit function that merely waits. The cards
 * get their code through props, whereas the dialog depends on the shared auth store, so the
 * profile has to be written there before it opens.
 */
import { useState } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import { LikeDislikeForm } from '@/rides/tripSheet/LikeDislikeForm';
import { Button } from '@/ui/controls/Button';
import { QrReferralModal } from '@/wallet/invite/QrReferralModal';
import { ReferralQrCard } from '@/wallet/invite/ReferralQrCard';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function RatingPage() {
  return <GalleryNavigator title="Đánh giá và giới thiệu" screen={Rating} />;
}

/**
 * The const assertion keeps role as the literal "rider" instead of widening it to string. Its id
 * and role match the "rider:1" account key given to the cards.
 */
const profile = { id: '1', role: 'rider', phone: '0901234567', referralCode: 'AN2026' } as const;

/**
 * Resolves after one second and ignores what the form passes in. The promise does not reject, so
 * these samples exercise a slow submit and not a failed one.
 */
const send = () => new Promise((resolve) => setTimeout(resolve, 1_000));

function Rating() {
  const [isOpen, setOpen] = useState(false);
  // Writes the store first and then shows the dialog. Closing changes isOpen alone, so the profile
  // stays in the store, and other code that reads the store sees it too.
  const open = () => {
    useAuthStore.setState({ profile }); // the dialog shows this profile's invite code
    setOpen(true);
  };
  // The last form is disabled and prefilled with a dislike, a tag and a comment, which stands for
  // a rating already given. The second card gets null as its code, the case of an account without
  // one.
  return (
    <Groups>
      <Group title="Thích hoặc không thích">
        <LikeDislikeForm onSubmit={send} />
        <LikeDislikeForm
          initialLiked={false}
          onSubmit={send}
          secondaryAction={<Button title="Để sau" variant="neutral" modern onPress={() => {}} />}
        />
      </Group>
      <Group title="Kèm lý do">
        <LikeDislikeForm showRiderTags initialLiked onSubmit={send} />
        <LikeDislikeForm
          presentation="rider"
          showRiderTags
          disabled
          initialLiked={false}
          initialTags={['Xe không giữ vệ sinh']}
          initialComment="Ghế ướt"
          submitLabel="Đã đánh giá"
          onSubmit={send}
        />
      </Group>
      <Group title="Mã giới thiệu">
        <ReferralQrCard accountKey="rider:1" referralCode="AN2026" role="rider" />
        <ReferralQrCard accountKey="rider:1" referralCode={null} role="rider" />
        <Button title="Mở mã QR giới thiệu" onPress={open} />
        <QrReferralModal visible={isOpen} onClose={() => setOpen(false)} />
      </Group>
    </Groups>
  );
}
