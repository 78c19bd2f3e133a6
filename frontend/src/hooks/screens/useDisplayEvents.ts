/*
 * Keeps the display store in step with the screens that the app's main side reports. On mount it
 * asks for a full scan, then subscribes to the events: a new or removed screen is passed to the
 * store by itself, while a restored screen or changed names lead to another full scan. The
 * unsubscribe functions are gathered in one list, which the cleanup runs through on unmount.
 */
import { useEffect } from 'react';
import { watchForLostScreens } from '@/services/screens/lostScreenNotice';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('DisplayEvents');

function followDisplays(): () => void {
  const { screens } = window.appAPI;
  const { refreshDisplays, onDisplayAdded, onDisplayRemoved } = useDisplaysStore.getState();

  logger.info('Setting up display output event listeners');
  void refreshDisplays();

  const subscriptions = [
    watchForLostScreens(),
    screens.onNewDisplayDetected((event) => {
      if (!event?.display) return logger.warn('Received newDisplayDetected with missing data');

      const display = normalizeDisplay(event.display);
      onDisplayAdded(display);
      logger.info('New display added', { id: display.id, label: display.label });
    }),

    screens.onDisplayRemoved((event) => {
      // Checked by type, because a plain truth test would also turn away an id of 0.
      if (typeof event?.displayId !== 'number')
        return logger.warn('Received displayRemoved with missing data');

      onDisplayRemoved(event.displayId);
      logger.info('Display removed', { displayId: event.displayId });
    }),

    screens.onDisplayRestored((event) => {
      if (!event?.display) return logger.warn('Received displayRestored with missing data');

      void refreshDisplays();
      logger.info('Display restored', { id: event.display.id });
    }),

    screens.onNamesChanged(() => void refreshDisplays()),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** Scans the displays once, and follows every cable from then on. */
export function useDisplayEvents(): void {
  // The function is itself the effect, so what it returns is the cleanup.
  useEffect(followDisplays, []);
}
