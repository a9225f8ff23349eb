import { createContext, type ReactNode, useCallback, useContext, useId, useMemo, useState } from 'react';

interface AccordionGroupValue {
  openId: string | null;
  toggle: (id: string) => void;
}

export const AccordionGroupContext = createContext<AccordionGroupValue | null>(null);

/** At most one of the accordions inside is open. */
export function AccordionGroup({ children }: { children?: ReactNode }) {
  const [openId, setOpenId] = useState<string | null>(null);
  const toggle = useCallback((id: string) => setOpenId((open) => (open === id ? null : id)), []);
  const group = useMemo(() => ({ openId, toggle }), [openId, toggle]);
  return <AccordionGroupContext value={group}>{children}</AccordionGroupContext>;
}

/** Whether this accordion is open. Without a group around it, it opens independently and may start open. */
export function useAccordionItem(startsOpen = false): { open: boolean; toggle: () => void } {
  const id = useId();
  const group = useContext(AccordionGroupContext);
  const [openAlone, setOpenAlone] = useState(startsOpen);
  if (group) return { open: group.openId === id, toggle: () => group.toggle(id) };
  return { open: openAlone, toggle: () => setOpenAlone((open) => !open) };
}
