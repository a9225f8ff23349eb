import { useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { HeaderToast } from '@/ui/controls/HeaderToast';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

export interface BookingToast {
  /** Replaces the message on screen. The same text is shown again for its full time. */
  show(text: string): void;
  hide(): void;
}

interface Notice {
  text: string;
  ticket: number;
}

/** The toast of the booking screen: `toast` shows a message, and `element` must be drawn last. */
export function useBookingToast() {
  const [notice, setNotice] = useState<Notice | null>(null);
  const toast = useMemo<BookingToast>(
    () => ({ show: (text) => setNotice({ text, ticket: Date.now() }), hide: () => setNotice(null) }),
    [],
  );
  const element = (
    <HeaderToast visible={notice !== null} ticket={notice?.ticket} onHide={toast.hide}>
      <AppIcon name="warning-outline" size={20} color={COLORS.warningText} />
      <AnnouncedText numberOfLines={3} style={styles.text}>
        {notice?.text}
      </AnnouncedText>
    </HeaderToast>
  );
  return { toast, element };
}

const styles = StyleSheet.create({ text: { ...APP_TEXT.body, flexShrink: 1, color: COLORS.warningText } });
