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
  const isSeen = [useScreenInFront(), useAppActive()].every(Boolean);
  const words = plainText(text.children);
  const announced = useRef('');

  useEffect(() => {
    if (!isSeen || words === announced.current) return;
    announced.current = words;
    if (words) announce(words);
  }, [isSeen, words]);

  return <Text {...text} role={role} aria-live={role ? undefined : 'polite'} />;
}

const plainText = (text: ReactNode): string =>
  Children.toArray(text)
    .map((part) => (isValidElement<PropsWithChildren>(part) ? plainText(part.props.children) : String(part)))
    .join('');
