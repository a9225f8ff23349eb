import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { Input } from '@/ui/forms/Input';
import { createDrafts } from './drafts';
import { supportService } from './supportService';
import type { TicketStepProps } from './TicketOutcome';
import { ticketStyles } from './ticketStyles';

const MIN_LENGTH = 2;
const MAX_LENGTH = 2_000;

const replies = createDrafts({ text: '' });

/** The field for the user's next message to the support team. */
export function TicketReply({ ticket, busy, run }: TicketStepProps) {
  const { id, rideId, status } = ticket;
  const draft = replies.useDraft(id);
  const [attempted, setAttempted] = useState(false);
  const text = draft.text.trim();
  const isTooShort = text.length < MIN_LENGTH;

  const send = async () => {
    setAttempted(true);
    if (isTooShort) return;
    await run(async () => {
      const message = await supportService.reply(id, text, Boolean(rideId));
      replies.arrived(id, draft);
      setAttempted(false);
      return message;
    });
  };

  return (
    <View style={ticketStyles.card}>
      <Input
        aria-label="Nội dung phản hồi"
        placeholder={status === 'NEEDS_INFO' ? 'Bổ sung thông tin zuvo yêu cầu…' : 'Nhập thêm nội dung…'}
        value={draft.text}
        onChangeText={(next) => replies.change(id, { text: next })}
        multiline
        maxLength={MAX_LENGTH}
        editable={!busy}
        error={attempted && isTooShort && 'Nhập ít nhất 2 ký tự.'}
        wrapperStyle={styles.input}
      />
      <Button title="Gửi phản hồi" disabled={busy} onPress={() => void send()} />
    </View>
  );
}

const styles = StyleSheet.create({ input: { marginBottom: 0 } });
