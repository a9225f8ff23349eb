import { useEffect, useRef } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { useAppActive } from '@/core/screen/useAppActive';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import { announce } from '@/platform/announce';
import type { ChatMessage } from '../conversations/chatRecords';
import type { ThreadView } from './threadView';

const WRITERS: Record<UserRole, Partial<Record<ChatMessage['senderRole'], string>>> = {
  rider: { RIDER: 'Bạn', DRIVER: 'Tài xế' },
  driver: { DRIVER: 'Bạn', RIDER: 'Khách' },
};

/** With its writer, who otherwise only shows by side and colour. */
export function spoken(text: string, { senderRole }: Pick<ChatMessage, 'senderRole'>, role: UserRole): string {
  const writer = WRITERS[role][senderRole];
  return writer ? `${writer}: ${text}` : text;
}

/** Lets the screen reader say what the other side writes while the conversation is in front: no notification tells it then. */
export function useSpokenMessages({ isRead, messages }: ThreadView, role: UserRole): void {
  const isSeen = [useScreenInFront(), useAppActive()].every(Boolean);
  const known = useRef<ReadonlySet<string> | null>(null);

  useEffect(() => {
    if (!isRead) return;
    const before = known.current;
    known.current = new Set(messages.map(({ id }) => id));
    if (!before || !isSeen) return;
    for (const message of messages) {
      const isOthers = message.senderRole === (role === 'driver' ? 'RIDER' : 'DRIVER');
      if (isOthers && !before.has(message.id)) announce(spoken(message.body, message, role));
    }
  }, [isRead, messages, isSeen, role]);
}
