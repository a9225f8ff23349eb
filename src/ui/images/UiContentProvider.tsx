import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { useAppActive } from '@/core/screen/useAppActive';
import {
  getCachedUiContent,
  loadUiContent,
  subscribeUiContent,
  type UiContentItem,
  type UiContentSlot,
} from './uiContent';

const NOTHING: UiContentItem[] = [];
const UiContentContext = createContext(NOTHING);

const knownItems = (role: UserRole) => getCachedUiContent(role)?.items ?? NOTHING;

/**
 * Holds what the operator shows in the app of one role. It is requested again each time the app comes to the
 * foreground.
 */
export function UiContentProvider({ role, children }: { role: UserRole; children?: ReactNode }) {
  const appActive = useAppActive();
  const [held, setHeld] = useState(() => ({ role, items: knownItems(role) }));

  useEffect(() => {
    if (!appActive) return;
    const unsubscribe = subscribeUiContent(role, ({ items }) =>
      setHeld((last) => (last.role === role && last.items === items ? last : { role, items })),
    );
    loadUiContent(role).catch(() => undefined); // without it the screens show their own texts and pictures
    return unsubscribe;
  }, [role, appActive]);

  return <UiContentContext value={held.role === role ? held.items : knownItems(role)}>{children}</UiContentContext>;
}

export function useUiContentSlot(slot: UiContentSlot): UiContentItem | null {
  const items = useContext(UiContentContext);
  return items.find((item) => item.slot === slot && item.enabled) ?? null;
}
