import type { OutputRole } from '@shared/frames/outputRole';
import { create } from 'zustand';
import { persist } from 'zustand/middleware';

interface ScreenDockState {
  /** The hero: the screen that is drawn large. It is never in `dockOrder`. */
  activeScreenId: OutputRole;
  dockOrder: readonly OutputRole[];
  dockCollapsed: boolean;
  /** A hero whose screen has gone, as with a loose cable. It gets its place back when it returns. */
  absentHeroId: OutputRole | null;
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
      absentHeroId: null,

      swapWithHero(screenId) {
        const { activeScreenId, dockOrder } = get();
        if (!dockOrder.includes(screenId)) return;

        set({
          activeScreenId: screenId,
          absentHeroId: null,
          dockOrder: dockOrder.map((id) => (id === screenId ? activeScreenId : id)),
        });
      },

      reorderDock: (dockOrder) => set({ dockOrder }),

      toggleDockCollapsed: () => set({ dockCollapsed: !get().dockCollapsed }),

      syncLayout(screenIds) {
        const placed = [get().activeScreenId, ...get().dockOrder];
        const heroId = get().absentHeroId ?? get().activeScreenId;
        const staying = [heroId, ...placed].filter((id) => screenIds.includes(id));
        const next = [...new Set([...staying, ...screenIds])];
        const [activeScreenId, ...dockOrder] = next;
        if (!activeScreenId || next.join() === placed.join()) return;

        set({ activeScreenId, dockOrder, absentHeroId: activeScreenId === heroId ? null : heroId });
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
