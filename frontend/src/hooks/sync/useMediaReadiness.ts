/*
 * Asks for a readiness report on mount and after each media sync change, and turns it into text
 * stamped with the time of the check.
 */
import { useEffect, useState } from 'react';
import { createRendererLogger } from '@/utils/logger';
import { describeMediaReadiness, type MediaReadinessText } from '@/utils/sync/mediaReadinessText';

const logger = createRendererLogger('MediaReadiness');

/** How the photos and videos of the service stand, checked again after every change. Null without media sync. */
export function useMediaReadiness(): MediaReadinessText | null {
  const [text, setText] = useState<MediaReadinessText | null>(null);

  useEffect(() => {
    // A report can arrive after unmount; this flag keeps it from setting state.
    let isGone = false;

    async function check(): Promise<void> {
      try {
        const report = await window.librarySyncAPI.getMediaReadiness();
        const time = new Date().toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' });
        if (!isGone) setText(report.enabled ? describeMediaReadiness(report, time) : null);
      } catch (error) {
        // A failed check leaves the previous text in place, with its older time.
        logger.warn('Media readiness check failed', error);
      }
    }

    void check();
    const unsubscribe = window.librarySyncAPI.onMediaSyncChanged(() => void check());
    return () => {
      isGone = true;
      unsubscribe();
    };
  }, []);

  return text;
}
