import { errorFields } from '@shared/utils/errorName';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { currentTeamId, useAccountStore } from '@/stores/account/accountStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { additionIdOf, type VerseHistory } from '@/utils/autopilot/verses/verseHistory';
import { createRendererLogger } from '@/utils/logger';
import { takeHeardRange, takeListedVerses } from './heardRanges';
import { endScreenTurns } from './showVerse';
import { forgetLastHeard, takeHeardVerse } from './takeHeardVerse';
import { takeSlideCommand } from './takeSlideCommand';
import {
  askToConfirm,
  awaitVerse,
  dropQuestions,
  endAwaiting,
  orphanPrompt,
  takeAnswer,
} from './versePrompts';

const logger = createRendererLogger('HeardVerses');
const { getState: get, setState: set } = useHeardVersesStore;

/** Takes what is heard of the Bible: onto the screens, into the checklist and into the ledger. */
export function followHeardVerses(): () => void {
  const { aiAPI } = window;
  let church = currentTeamId();

  /** What was preached in one church is no business of the next one that signs in here. */
  function forgetOtherChurch(): void {
    const next = currentTeamId() ?? church;
    if (next === church) return;
    if (church) set({ history: [], prompt: null });
    church = next;
  }

  const subscriptions = [
    aiAPI.onVerseDetected(contained(takeHeardVerse)),
    aiAPI.onVerseGroupDetected(contained((range) => takeHeardRange(range, false))),
    aiAPI.onVerseGroupUpdated(contained((range) => takeHeardRange(range, true))),
    aiAPI.onVerseList(contained(takeListedVerses)),
    aiAPI.onSlideCommand(contained(takeSlideCommand)),
    aiAPI.onVerseConfirm(contained(askToConfirm)),
    aiAPI.onVerseConfirmResolved(takeAnswer),
    aiAPI.onBookPending(awaitVerse),
    aiAPI.onBookPendingResolved(endAwaiting),
    useMicrophoneStore.subscribe(({ isReconnecting }, before) => {
      if (isReconnecting && !before.isReconnecting) orphanPrompt();
    }),
    useAutopilotControlStore.subscribe(({ isListening }, before) => {
      if (isListening || !before.isListening) return;
      endScreenTurns();
      dropQuestions();
    }),

    useAccountStore.subscribe(forgetOtherChurch),
    useUnifiedStore.subscribe((state) => state.timeline.timelineOrder, forgetLastHeard),
    // Once something else is on the screens, hearing the verse again shows it again.
    useUnifiedStore.subscribe(
      (state) => state.live.current,
      (slide) => get().current?.slide !== slide && set({ current: null }),
    ),
    useHeardVersesStore.subscribe(({ history }, before) => keepInLedger(history, before.history)),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

function contained<Heard>(take: (heard: Heard) => Promise<void>): (heard: Heard) => void {
  return (heard) => {
    take(heard).catch((error: unknown) =>
      logger.error('What was heard could not be taken', errorFields(error)),
    );
  };
}

/** A verse is written once, and goes again when it was dismissed or corrected, so that no crash brings it back. */
function keepInLedger(history: VerseHistory, before: VerseHistory): void {
  if (history === before) return;

  const wasHeard = (entry: VerseHistory[number]) => entry.kind === 'range' || entry.mentions.length > 0;
  const [now, earlier] = [history, before].map(
    (entries) => new Map(entries.filter(wasHeard).map((entry) => [additionIdOf(entry), entry])),
  );
  for (const [id, entry] of now ?? []) if (!earlier?.has(id)) serviceLedger.addAddition(entry);
  for (const id of earlier?.keys() ?? []) if (!now?.has(id)) serviceLedger.removeAddition(id);
}
