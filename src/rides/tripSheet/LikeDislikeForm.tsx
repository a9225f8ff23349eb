import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { Input } from '@/ui/forms/Input';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { RatingChoice } from './RatingChoice';
import { RatingTag } from './RatingTag';
import { type RatingFormOptions, REASON_MISSING, tagsFor, useRatingForm } from './useRatingForm';

interface Props extends RatingFormOptions {
  /** The look of the rider's own pages. */
  presentation?: 'rider';
  submitLabel?: string;
  /** Says what a dislike leads to. If empty, nothing is shown. */
  dislikeHint?: string | null;
  /** For dialogs: the content scrolls, and the buttons stay below it. */
  scrollable?: boolean;
  /** Focuses the comment field as soon as it appears. */
  focusComment?: boolean;
  /** Beside the submit button. */
  secondaryAction?: ReactNode;
}

/** The rider says whether they like their driver, and why. */
export function LikeDislikeForm({
  presentation,
  submitLabel = 'Gửi đánh giá',
  dislikeHint = 'Bạn sẽ không còn được ghép với tài xế này ở các chuyến sau.',
  scrollable = false,
  focusComment = false,
  secondaryAction,
  ...options
}: Props) {
  const { showRiderTags = false, disabled = false } = options;
  const form = useRatingForm(options);
  const { liked, submitting } = form;
  const isDislike = liked === false;
  const isLocked = disabled || submitting;
  const commentField = useEntryInputFocus(focusComment && isDislike && !isLocked, isDislike ? 'comment' : 'choice');

  const answers = (
    <>
      <View role="radiogroup" style={styles.choices}>
        {[true, false].map((choice) => (
          <RatingChoice
            key={String(choice)}
            liked={choice}
            selected={liked === choice}
            disabled={disabled}
            artworkSize={showRiderTags ? (presentation === 'rider' ? 88 : 112) : null}
            onPress={() => form.choose(choice)}
          />
        ))}
      </View>
      {isDislike && Boolean(dislikeHint) && <AnnouncedText style={styles.hint}>{dislikeHint}</AnnouncedText>}
      {showRiderTags && liked !== null && (
        <View style={styles.tags}>
          <Text style={APP_TEXT.heading}>{liked ? 'Bạn thích điều gì?' : 'Vấn đề gặp phải?'}</Text>
          {tagsFor(liked).map((tag) => (
            <RatingTag
              key={tag}
              tag={tag}
              liked={liked}
              ticked={form.tags.includes(tag)}
              disabled={isLocked}
              onPress={() => form.toggleTag(tag)}
            />
          ))}
          {form.reasonMissing && <Text style={styles.error}>{REASON_MISSING}</Text>}
        </View>
      )}
      {isDislike && (
        <Input
          ref={commentField}
          multiline
          placeholder="Nhận xét thêm"
          aria-label="Nhận xét thêm"
          maxLength={500}
          editable={!isLocked}
          value={form.comment}
          onChangeText={form.type}
          wrapperStyle={styles.comment}
        />
      )}
    </>
  );
  const buttons = (
    <View style={styles.buttons}>
      {secondaryAction && <View style={styles.button}>{secondaryAction}</View>}
      <Button
        modern
        title={submitLabel}
        loading={submitting}
        disabled={disabled}
        onPress={() => void form.submit()}
        style={[styles.button, presentation === 'rider' && styles.riderButton]}
      />
    </View>
  );

  if (!scrollable) {
    return (
      <View style={styles.form}>
        {answers}
        {buttons}
      </View>
    );
  }
  return (
    <>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        style={styles.scrollArea}
        contentContainerStyle={[styles.form, styles.scrolled]}
      >
        {answers}
      </ScrollView>
      <View style={styles.footer}>{buttons}</View>
    </>
  );
}

const styles = StyleSheet.create({
  form: { gap: SPACING.lg },
  choices: { flexDirection: 'row', gap: SPACING.md },
  hint: { ...APP_TEXT.muted, ...APP_SURFACE.softCard, padding: SPACING.md, color: COLORS.text },
  tags: { gap: SPACING.sm },
  error: { ...APP_TEXT.muted, color: COLORS.danger },
  comment: { marginBottom: 0 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.md },
  button: { flexGrow: 1, minWidth: '45%' }, // beside each other, or with large text below each other
  riderButton: { minHeight: 52, borderRadius: 18, backgroundColor: APP_UI.blue },
  scrollArea: { flexShrink: 1 },
  scrolled: { padding: SPACING.lg },
  footer: { padding: SPACING.lg, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
});
