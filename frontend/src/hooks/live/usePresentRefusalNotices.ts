import { useEffect } from 'react';
import { VERSE_REFUSALS } from '@/services/live/pipeline/verseRefusal';
import { notify } from '@/stores/notifications/notify';

const ADVICE = {
  [VERSE_REFUSALS.translation.event]:
    'Its translation is not on this computer. Add the verse again in another one.',
  [VERSE_REFUSALS.offline.event]: 'Its text comes from the internet, and this computer is offline.',
  [VERSE_REFUSALS.words.event]: 'Its words are missing. They are fetched as soon as that is possible.',
};

/** A verse that the pipeline refuses leaves the screens as they were, so the operator must hear of it at once. */
export function usePresentRefusalNotices(): void {
  useEffect(() => {
    const listening = new AbortController();

    for (const [event, description] of Object.entries(ADVICE)) {
      const announce = () =>
        notify.warning("Couldn't show that verse", { id: event, description, critical: true });
      window.addEventListener(event, announce, { signal: listening.signal });
    }
    return () => listening.abort();
  }, []);
}
