import { useEffect, useRef, useState } from 'react';
import { extractApiError } from '@/core/api/apiErrors';
import { showAlert } from '@/platform/alert';
import { useModalEntry } from '@/ui/controls/modalEntries';
import type { DriverRating } from '../record/rideRating';
import { RIDER_DISLIKE_TAGS, RIDER_LIKE_TAGS } from './ratingTags';

export interface RatingFormOptions {
  initialLiked?: boolean | null;
  initialComment?: string | null;
  initialTags?: string[] | null;
  /** Offers reasons. A dislike needs at least one. */
  showRiderTags?: boolean;
  /** Shows the rating, but nothing can be changed. */
  disabled?: boolean;
  /** Sends the rating. If it fails, the user reads the error and can try again. */
  onSubmit: (rating: DriverRating) => Promise<unknown>;
  onSubmittingChange?: (submitting: boolean) => void;
  /** Called on each choice, reason and change of the comment. */
  onInteraction?: () => void;
}

interface Answers {
  liked: boolean | null;
  comment: string;
  tags: string[];
}

export const tagsFor = (liked: boolean): string[] => (liked ? RIDER_LIKE_TAGS : RIDER_DISLIKE_TAGS);

export const REASON_MISSING = 'Vui lòng chọn ít nhất một mục phù hợp.';

/** The rating form: what the user has entered, and how it is sent. */
export function useRatingForm(options: RatingFormOptions) {
  const { showRiderTags = false, disabled = false, onSubmit, onSubmittingChange, onInteraction } = options;
  const [draft, setDraft] = useModalEntry('rating', () => initialAnswers(options));
  // A disabled form shows the stored rating, even if that changes elsewhere.
  const answers = disabled ? initialAnswers(options) : draft;
  const [reasonMissing, setReasonMissing] = useState(false);
  const [submitting, setSubmitting] = useState(false);
  const isSending = useRef(false);
  const isOnScreen = useIsOnScreen();

  const change = (changed: Partial<Answers>) => {
    if (disabled || isSending.current) return;
    onInteraction?.();
    setDraft({ ...draft, ...changed });
    if (changed.liked !== undefined) setReasonMissing(false);
  };

  const { liked, comment, tags } = answers;
  const choose = (next: boolean) =>
    change({
      liked: next,
      comment: next ? '' : comment,
      tags: tags.filter((tag) => tagsFor(next).includes(tag)),
    });
  const toggleTag = (tag: string) =>
    change({ tags: tags.includes(tag) ? tags.filter((ticked) => ticked !== tag) : [...tags, tag] });

  const submit = async () => {
    if (disabled || isSending.current) return;
    if (liked === null) return showAlert('Chọn đánh giá', 'Chọn thích hoặc không thích để đánh giá');
    if (showRiderTags && !liked && tags.length === 0) {
      setReasonMissing(true);
      return showAlert('Chọn lý do', REASON_MISSING);
    }
    isSending.current = true;
    setSubmitting(true);
    onSubmittingChange?.(true);
    try {
      await onSubmit({
        liked,
        comment: (!liked && comment.trim()) || undefined,
        tags: showRiderTags ? tags : undefined,
      });
    } catch (error) {
      if (isOnScreen()) showAlert('Không gửi được đánh giá', extractApiError(error, 'Vui lòng thử lại.'));
    } finally {
      isSending.current = false;
      if (isOnScreen()) setSubmitting(false);
      // Also called if the form has disappeared: otherwise the dialog around it could not be closed.
      onSubmittingChange?.(false);
    }
  };

  return {
    ...answers,
    reasonMissing: reasonMissing && liked === false && tags.length === 0 && !disabled,
    submitting,
    choose,
    toggleTag,
    type: (text: string) => change({ comment: text }),
    submit,
  };
}

const initialAnswers = ({ initialLiked, initialComment, initialTags }: RatingFormOptions): Answers => ({
  liked: initialLiked ?? null,
  comment: initialComment ?? '',
  tags: initialTags ?? [],
});

function useIsOnScreen(): () => boolean {
  const isOnScreen = useRef(false);
  useEffect(() => {
    isOnScreen.current = true;
    return () => {
      isOnScreen.current = false;
    };
  }, []);
  return () => isOnScreen.current;
}
