import { Image, StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { formatRideCode } from '@/rides/record/rideCode';
import { Button } from '@/ui/controls/Button';
import { Input } from '@/ui/forms/Input';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { PhotoRemoveButton } from '@/ui/photos/PhotoPreview';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { RADIUS, SPACING } from '@/ui/theme/tokens';
import { SupportIssuePicker } from '../support/SupportIssuePicker';
import { isTooShortDescription, SUPPORT_DESCRIPTION_MAX } from '../support/supportForm';
import { ticketStyles } from '../support/ticketStyles';
import type { TicketFormState } from './useTicketForm';

interface Props {
  rideId: string;
  role: UserRole;
  form: TicketFormState;
}

/** The form for a new ticket about the ride. */
export function TicketForm({ rideId, role, form }: Props) {
  const { category, issueKey, issue, photo, attempted, phase, preparingPhoto, locked, change, send, choosePhoto } =
    form;
  const sendTitle = category === 'SAFETY' ? 'Gửi báo cáo an toàn' : 'Gửi yêu cầu';

  return (
    <View style={ticketStyles.card}>
      <Text selectable role="heading" aria-level={2} style={APP_TEXT.heading}>
        Mã chuyến: {formatRideCode(rideId)}
      </Text>
      <SupportIssuePicker
        role={role}
        category={category}
        issueKey={issueKey}
        attempted={attempted}
        disabled={locked}
        onCategoryChange={(key) => change({ category: key })}
        onIssueChange={(key) => change({ issueKey: key })}
      />
      {issue && <Description rideId={rideId} hint={issue.hint} form={form} />}
      <Button
        variant="outline"
        icon="image-outline"
        title={photo ? 'Đổi ảnh đính kèm' : 'Thêm ảnh'}
        loading={preparingPhoto}
        disabled={locked}
        onPress={() => void choosePhoto()}
      />
      {photo && (
        <View>
          <Image source={{ uri: photo }} resizeMethod="resize" accessible={false} style={styles.photo} />
          <PhotoRemoveButton label="Xóa ảnh đính kèm" disabled={locked} onPress={() => change({ photo: null })} />
        </View>
      )}
      <Button
        modern
        title={phase === 'sending' ? 'Đang gửi…' : sendTitle}
        disabled={locked || preparingPhoto}
        onPress={() => void send()}
      />
    </View>
  );
}

function Description({ rideId, hint, form }: { rideId: string; hint: string; form: TicketFormState }) {
  const { description, issueKey, attempted, locked, change } = form;
  const input = useEntryInputFocus(!locked, `${rideId}:${issueKey}`);
  const isMissing = attempted && isTooShortDescription(description);
  return (
    <View>
      <Input
        ref={input}
        label="Mô tả thêm"
        placeholder={hint}
        value={description}
        onChangeText={(text) => change({ description: text })}
        multiline
        maxLength={SUPPORT_DESCRIPTION_MAX}
        editable={!locked}
        error={isMissing && 'Cần ít nhất 10 ký tự'}
        wrapperStyle={styles.input}
      />
      {!isMissing && (
        <Text style={styles.counter}>
          {description.length}/{SUPPORT_DESCRIPTION_MAX}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  input: { marginBottom: 0 },
  counter: { ...APP_TEXT.muted, marginTop: SPACING.xs, textAlign: 'right' },
  photo: { width: '100%', height: 160, borderRadius: RADIUS.button },
});
