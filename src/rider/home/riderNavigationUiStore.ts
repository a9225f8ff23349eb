import { create } from 'zustand';

interface RiderNavigationUiStore {
  /** Whether the home has the tabs below it. */
  homeBottomMenuVisible: boolean;
  setHomeBottomMenuVisible(visible: boolean): void;
}

export const useRiderNavigationUiStore = create<RiderNavigationUiStore>()((set) => ({
  homeBottomMenuVisible: true,
  setHomeBottomMenuVisible: (homeBottomMenuVisible) => set({ homeBottomMenuVisible }),
}));
