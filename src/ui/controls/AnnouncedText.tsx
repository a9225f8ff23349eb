import { Children, isValidElement, type PropsWithChildren, type ReactNode, useEffect, useRef } from 'react';
import { Text, type TextProps } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import { announce } from '@/platform/announce';

interface AnnouncedTextProps extends Omit<TextProps, 'aria-live'> {
  /** For an error. */
  role?: 'alert';
}

/** A text that screen readers announce when it appears or changes, or when the user comes back to its screen. */
export function AnnouncedText({ role, ...text }: AnnouncedTextProps) {
  useAnnouncement(plainText(text.children));
  return <Text {...text} role={role} aria-live={role ? undefined : 'polite'} />;
}

/**
 * Announces words that are not on the screen as one text. Words about the same `subject` are announced only once, even
 * if they change. Empty words announce nothing.
 */
export function useAnnouncement(words: string, subject = words): void {
  useAnnouncementOnce(words, subject, '');
}

/** The same for something that the user already finds when the screen opens: only later changes are announced. */
export function useChangeAnnouncement(words: string, subject = words): void {
  useAnnouncementOnce(words, subject, subject);
}

function useAnnouncementOnce(words: string, subject: string, knownAtStart: string): void {
  const isSeen = [useScreenInFront(), useAppActive()].every(Boolean);
  const announced = useRef(knownAtStart);

  useEffect(() => {
    if (!isSeen || subject === announced.current) return;
    announced.current = subject;
    if (words) announce(words);
  }, [isSeen, words, subject]);
}

const plainText = (text: ReactNode): string =>
  Children.toArray(text)
    .map((part) => (isValidElement<PropsWithChildren>(part) ? plainText(part.props.children) : String(part)))
    .join('');
