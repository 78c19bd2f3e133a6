/*
 * Tells what the listening indicator shows: a settled state, or for a moment a passing one that a
 * change has brought about. The stores are first condensed into one memoized news object, whose
 * identity changes only when its content does. Each new one is compared with the one before to
 * find a passing indicator, which a timer takes away again.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import {
  type ListeningIndicator,
  type ListeningNews,
  passingIndicator,
  settledIndicator,
} from '@/utils/autopilot/listeningIndicator';
import { findVerse, verseKeyOf } from '@/utils/autopilot/verses/verseHistory';

const PASSING_MS = 2000;

export function useListeningIndicator(): ListeningIndicator {
  const news = useListeningNews();
  const before = useRef(news);
  const [passing, setPassing] = useState<ListeningIndicator | null>(null);

  // A layout effect sets the passing indicator before the browser paints, so the new settled state
  // does not flash up first.
  useLayoutEffect(() => {
    const isGone = (id: string) => !findVerse(useHeardVersesStore.getState().history, id);
    const latest = passingIndicator(before.current, news, isGone);
    // Noted even when nothing passing came of it, so the next comparison starts from here.
    before.current = news;
    if (latest) setPassing(latest);
  }, [news]);

  // A newer passing indicator clears the old timer and gets its own full 2000 ms.
  useEffect(() => {
    if (!passing) return;
    const timer = setTimeout(() => setPassing(null), PASSING_MS);
    return () => clearTimeout(timer);
  }, [passing]);

  const settled = settledIndicator(news);
  // Being off or reconnecting shows at once, even while something passing still has time left.
  return settled.state === 'off' || settled.state === 'reconnecting' ? settled : (passing ?? settled);
}

function useListeningNews(): ListeningNews {
  const isListening = useAutopilotControlStore((control) => control.isListening);
  const isPhone = useAutopilotControlStore((control) => control.inputSource === 'mobile-mic');
  const isSongHeld = useAutopilotControlStore((control) => control.followerManualHold);
  const isReconnecting = useMicrophoneStore((microphone) => microphone.isReconnecting);
  const micName = useCompanionStore((companion) => companion.activeMicDeviceName);
  const { current, prompt, history, pendingBook } = useHeardVersesStore();

  const asked = prompt && findVerse(history, prompt.entryId);
  // Taken apart into id and reference, so the memo below does not hang on the identity of the
  // history entry.
  const askedId = asked?.id;
  const askedReference = asked && verseKeyOf(asked.reference);
  // A book "John" with chapter 3 gives "John 3"; without a chapter it is just "John".
  const book = pendingBook && [pendingBook.book, pendingBook.chapter].filter(Boolean).join(' ');

  return useMemo(
    () => ({
      isListening,
      isReconnecting,
      isSongHeld,
      phoneName: isPhone ? (micName ?? 'a phone') : null,
      current,
      prompted: askedId && askedReference ? { id: askedId, reference: askedReference } : null,
      pendingBook: book,
    }),
    [isListening, isReconnecting, isSongHeld, isPhone, micName, current, askedId, askedReference, book],
  );
}
