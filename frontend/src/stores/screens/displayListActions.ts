import { createRendererLogger } from '@/utils/logger';
import type { GetDisplaysState, SetDisplaysState } from './displaysState';
import { type DisplayRecord, normalizeDisplay } from './outputRecords';

const logger = createRendererLogger('DisplayOutputStore');

export function createDisplayListActions(set: SetDisplaysState, get: GetDisplaysState) {
  function applyDisplayList(displays: readonly DisplayRecord[]): void {
    set({ displays });
  }

  /** A scan that fails leaves the displays and outputs as they were. */
  async function refreshDisplays(): Promise<void> {
    const screens = window.appAPI?.screens;
    if (!screens) {
      logger.warn('The desktop bridge is missing; displays cannot be refreshed');
      set({ scanStatus: 'failed' });
      return;
    }

    set({ isLoading: true });
    try {
      const displays = (await screens.getDisplays()).map(normalizeDisplay);
      applyDisplayList(displays);
      set({ isLoading: false, scanStatus: 'ok' });
      logger.debug('Displays refreshed', { count: displays.length });
    } catch (error) {
      logger.error('Failed to refresh displays', error);
      set({ isLoading: false, scanStatus: 'failed' });
    }
  }

  function onDisplayAdded(added: DisplayRecord): void {
    const { displays } = get();
    const index = displays.findIndex(({ id }) => id === added.id);
    applyDisplayList(index === -1 ? [...displays, added] : displays.with(index, added));
  }

  function onDisplayRemoved(displayId: number): void {
    applyDisplayList(get().displays.filter(({ id }) => id !== displayId));
  }

  return { refreshDisplays, onDisplayAdded, onDisplayRemoved };
}
