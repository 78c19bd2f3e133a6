import type { OutputRole } from '@shared/frames/outputRole';
import { create } from 'zustand';
import { persist } from 'zustand/middleware';

interface ScreenDockState {
  /** The hero: the screen that is drawn large. It is never in `dockOrder`. */
  activeScreenId: OutputRole;
  dockOrder: readonly OutputRole[];
  dockCollapsed: boolean;
  swapWithHero(screenId: OutputRole): void;
  reorderDock(dockOrder: readonly OutputRole[]): void;
  toggleDockCollapsed(): void;
  /** Makes the hero and the dock hold exactly these screens, keeping the places of those that stay. */
  syncLayout(screenIds: readonly OutputRole[]): void;
}

export const useScreenDockStore = create<ScreenDockState>()(
  persist(
    (set, get) => ({
      activeScreenId: 'MAIN',
      dockOrder: ['STREAM', 'CONFIDENCE'],
      dockCollapsed: false,

      swapWithHero(screenId) {
        const { activeScreenId, dockOrder } = get();
        if (!dockOrder.includes(screenId)) return;

        set({
          activeScreenId: screenId,
          dockOrder: dockOrder.map((id) => (id === screenId ? activeScreenId : id)),
        });
      },

      reorderDock: (dockOrder) => set({ dockOrder }),

      toggleDockCollapsed: () => set({ dockCollapsed: !get().dockCollapsed }),

      syncLayout(screenIds) {
        const placed = [get().activeScreenId, ...get().dockOrder];
        const next = [...new Set([...placed.filter((id) => screenIds.includes(id)), ...screenIds])];
        const [activeScreenId, ...dockOrder] = next;

        if (activeScreenId && next.join() !== placed.join()) set({ activeScreenId, dockOrder });
      },
    }),
    {
      name: 'orvane-screen-dock',
      version: 1,
      partialize: ({ activeScreenId, dockOrder, dockCollapsed }) => ({
        activeScreenId,
        dockOrder,
        dockCollapsed,
      }),
    },
  ),
);
