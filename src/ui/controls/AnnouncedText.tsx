import { Children, isValidElement, type PropsWithChildren, type ReactNode, useEffect, useRef } from 'react';
import { Text, type TextProps } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import { announce } from '@/platform/announce';

interface AnnouncedTextProps extends Omit<TextProps, 'aria-live'> {
  /** Something went wrong. */
  role?: 'alert';
}

/** A text that the screen reader says when it is shown or changes, as soon as the user is at its screen. */
export function AnnouncedText({ role, ...text }: AnnouncedTextProps) {
  useAnnouncement(plainText(text.children));
  return <Text {...text} role={role} aria-live={role ? undefined : 'polite'} />;
}

/**
 * Lets the screen reader say words that stand nowhere as one text. Those about a `subject` are said once, however they
 * change; "" says nothing of it.
 */
export function useAnnouncement(words: string, subject = words): void {
  useNews(words, subject, '');
}

/** The same for what the user finds there when they come: only what it changes to is said. */
export function useChangeAnnouncement(words: string, subject = words): void {
  useNews(words, subject, subject);
}

function useNews(words: string, subject: string, knownAtStart: string): void {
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
