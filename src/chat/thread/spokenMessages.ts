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

/** Adds the writer's name for screen readers. Others see the writer by side and colour. */
export function spoken(text: string, { senderRole }: Pick<ChatMessage, 'senderRole'>, role: UserRole): string {
  const writer = WRITERS[role][senderRole];
  return writer ? `${writer}: ${text}` : text;
}

/** Announces the other side's messages while the conversation is in front, because it gets no notifications then. */
export function useSpokenMessages({ isRead, messages }: ThreadView, role: UserRole): void {
  const isInFront = [useScreenInFront(), useAppActive()].every(Boolean);
  const known = useRef<ReadonlySet<string> | null>(null);

  useEffect(() => {
    if (!isRead) return;
    const before = known.current;
    known.current = new Set(messages.map(({ id }) => id));
    if (!before || !isInFront) return;
    for (const message of messages) {
      const isOthers = message.senderRole === (role === 'driver' ? 'RIDER' : 'DRIVER');
      if (isOthers && !before.has(message.id)) announce(spoken(message.body, message, role));
    }
  }, [isRead, messages, isInFront, role]);
}
