import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import type { LiveSlide } from '@shared/frames/liveSlide';
import { create } from 'zustand';
import type { VerseHistory } from '@/utils/autopilot/verses/verseHistory';

interface HeardVersesState {
  history: VerseHistory;
  /** The verse that is on the screens, with the slide that shows it. */
  current: { id: string; reference: string; slide: LiveSlide } | null;
  /** The verse that waits for the operator's yes or no. */
  prompt: {
    promptId: string;
    entryId: string;
    /** The relay's session that asked is gone, so that it can take no answer. */
    isOrphaned?: boolean;
  } | null;
  pendingBook: ServerFrames['book_pending'] | null;
}

export const useHeardVersesStore = create<HeardVersesState>(() => ({
  history: [],
  current: null,
  prompt: null,
  pendingBook: null,
}));
