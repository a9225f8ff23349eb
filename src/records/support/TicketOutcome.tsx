import { Pressable, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/platform/alert';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { Input } from '@/ui/forms/Input';
import { APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { createDrafts } from './drafts';
import type { SupportTicket } from './supportRecords';
import { supportService, type TicketAction } from './supportService';
import { ticketStyles } from './ticketStyles';
import type { useSupportTicket } from './useSupportTicket';

export interface TicketStepProps {
  ticket: SupportTicket;
  busy: boolean;
  run: ReturnType<typeof useSupportTicket>['run'];
}

const take = (run: TicketStepProps['run'], action: TicketAction) => () =>
  void run((ticketId) => supportService.action(ticketId, action));

/** Asks whether the support team has solved the problem. */
export const ConfirmResult = ({ busy, run }: TicketStepProps) => (
  <View style={styles.question}>
    <Text role="heading" aria-level={2} style={APP_TEXT.heading}>
      Kết quả này đã giải quyết vấn đề chưa?
    </Text>
    <Button title="Đã ổn, kết thúc hỗ trợ" disabled={busy} onPress={take(run, 'CONFIRM_RESOLVED')} />
    <Button variant="outline" title="Vẫn cần hỗ trợ" disabled={busy} onPress={take(run, 'REOPEN')} />
  </View>
);

export function CloseTicket({ busy, run }: TicketStepProps) {
  const confirm = () =>
    showAlert('Kết thúc hỗ trợ?', 'Bạn sẽ không thể gửi thêm nội dung.', {
      buttons: [
        { text: 'Huỷ', style: 'cancel' },
        { text: 'Kết thúc', style: 'destructive', onPress: take(run, 'CLOSE') },
      ],
    });
  return (
    <Button
      variant="text"
      title="Kết thúc yêu cầu"
      disabled={busy}
      onPress={confirm}
      textStyle={{ color: COLORS.danger }}
    />
  );
}

const comments = createDrafts<{ text: string | null }>({ text: null });

/** Asks whether the help was useful. The user may change their answer. */
export function RateHelp({ ticket, busy, run }: TicketStepProps) {
  const { id, feedbackHelpful, feedbackComment } = ticket;
  const draft = comments.useDraft(id);
  const comment = draft.text ?? feedbackComment ?? '';

  const rate = (helpful: boolean) => () =>
    void run(async () => {
      const rated = await supportService.feedback(id, { helpful, comment: comment.trim() });
      comments.arrived(id, draft);
      return rated;
    });

  return (
    <View style={ticketStyles.card}>
      <Text role="heading" aria-level={2} style={APP_TEXT.heading}>
        Phản hồi hỗ trợ có hữu ích không?
      </Text>
      <Input
        aria-label="Góp ý thêm (không bắt buộc)"
        placeholder="Góp ý thêm (không bắt buộc)"
        value={comment}
        onChangeText={(text) => comments.change(id, { text })}
        maxLength={500}
        editable={!busy}
        wrapperStyle={styles.input}
      />
      <View style={styles.ratings}>
        <Rating
          icon="thumbs-up-outline"
          title="Hữu ích"
          isChosen={feedbackHelpful === true}
          disabled={busy}
          onPress={rate(true)}
        />
        <Rating
          icon="thumbs-down-outline"
          title="Chưa hữu ích"
          isChosen={feedbackHelpful === false}
          disabled={busy}
          onPress={rate(false)}
        />
      </View>
    </View>
  );
}

interface RatingProps {
  icon: IconName;
  title: string;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
}

const Rating = ({ icon, title, isChosen, disabled, onPress }: RatingProps) => (
  <Pressable
    role="button"
    aria-label={title}
    aria-selected={isChosen}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.rating, isChosen && styles.chosen, disabled && styles.disabled, pressed && PRESSED]}
  >
    <AppIcon name={icon} size={20} color={isChosen ? COLORS.primary : APP_UI.muted} />
    <Text style={styles.ratingText}>{title}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  question: { gap: SPACING.md },
  input: { marginBottom: 0 },
  ratings: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  rating: {
    ...APP_SURFACE.input,
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    minHeight: 48,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  chosen: { borderColor: COLORS.primary, backgroundColor: COLORS.primaryLight },
  disabled: { opacity: 0.5 },
  ratingText: { ...APP_TEXT.body, flexShrink: 1 },
});
