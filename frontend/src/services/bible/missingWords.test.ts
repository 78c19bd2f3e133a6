/*
 * Checks how fetchMissingWords fills slides that have a reference but no words. The tests drive
 * the stores on fake timers, with a stubbed bridge as the online source. `calls` and `isReachable`
 * link stub and tests: one counts the requests, the other decides whether they succeed.
 */
import { getCapabilities } from '@shared/bible/capabilities';
import type { TranslationSource } from '@shared/timeline/slide';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { openService, timeline } from '@/stores/timeline/testing/service';
import { undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { fetchMissingWords } from './missingWords';

const listed = (code: string, source: TranslationSource) => ({
  code,
  name: code,
  source,
  capabilities: getCapabilities(code, source),
});

/**
 * Marked as local although NIV is listed as online, so that the first test can see the source
 * being corrected.
 */
const wordless = (reference: string, version = 'NIV') => ({
  ...createVerseSlide({ text: '', reference, version, presetId: '', translationSource: 'local' }),
  textOmitted: true,
});

/** How many requests are under way, and the most there were at once. */
let calls = { total: 0, open: 0, most: 0 };
let isReachable = true;
let stop = () => {};

const slideOf = (reference: string) => [...timeline().slides.values()].find(({ ref }) => ref === reference);
const words = (reference: string) => slideOf(reference)?.content;

beforeEach(() => {
  vi.useFakeTimers();
  calls = { total: 0, open: 0, most: 0 };
  isReachable = true;
  useBibleStore.setState({
    translations: [listed('NIV', 'online')],
    localStatus: 'ready',
    onlineStatus: 'ready',
    lastRefreshAt: Date.now(),
  });
  vi.stubGlobal('appAPI', {
    bible: {
      async onlineGetPassage({ book, startChapter: chapter, startVerse }: Record<string, number | string>) {
        calls = { total: calls.total + 1, open: calls.open + 1, most: Math.max(calls.most, calls.open + 1) };
        // Holds each request open for a while; without it, requests made at once would not overlap
        // in `calls.most`.
        await new Promise((resolve) => setTimeout(resolve, 10));
        calls.open -= 1;
        if (!isReachable) return { ok: false, success: false, error: 'offline' };
        const verses = [{ book, chapter, verse: startVerse, text: `Words of ${startVerse}.` }];
        return { ok: true, success: true, verses, fumsToken: 'token', fetchedAt: '2026-01-01T00:00:00.000Z' };
      },
    },
  });
  openService('a');
  useUnifiedStore.setState(({ init }) => ({ init: { ...init, status: 'ready' } }));
});
afterEach(() => {
  // Must come before the real timers return, since the clean-up clears a retry timer that was set
  // on the fake ones.
  stop();
  vi.useRealTimers();
});

it('brings each slide its words from wherever this computer has them, a few at a time', async () => {
  stop = fetchMissingWords();
  const verses = Array.from({ length: 8 }, (_, index) => wordless(`John 3:${index + 1}`));
  for (const slide of verses) timeline().insertSlide(slide, 0);
  await vi.advanceTimersByTimeAsync(1000);

  expect(words('John 3:8')).toBe('Words of 8.');
  expect(slideOf('John 3:8')).toMatchObject({
    translationSource: 'online',
    metadata: { scriptureFetchedAt: '2026-01-01T00:00:00.000Z' },
  });
  // The first insert starts a round with one slide. The other seven arrive during it and form the
  // next round, three at a time, so no verse is asked for twice.
  expect(calls).toEqual({ total: 8, open: 0, most: 3 });
});

it('keeps the words that came when a step from before them is undone', async () => {
  isReachable = false;
  stop = fetchMissingWords();
  for (const reference of ['John 3:16', 'John 3:17']) {
    timeline().insertSlide(wordless(reference), 0);
    await vi.advanceTimersByTimeAsync(1000);
  }
  isReachable = true;
  // The second slide fails at about 1,010 ms and sets the retry timer anew, so both are tried
  // again at about 61,010 ms, before this wait ends at 62,000.
  await vi.advanceTimersByTimeAsync(60_000);

  // Undoes the insert of John 3:17, the last step in the history. The words of John 3:16 came
  // later but outside the history, so they stay.
  undoTimeline();
  expect([words('John 3:16'), words('John 3:17')]).toEqual(['Words of 16.', undefined]);
});

it('tries again when the network is back, and a minute later where that was not what was wrong', async () => {
  isReachable = false;
  // Inserted before the watching starts, so only the run at the start of fetchMissingWords can
  // find it.
  timeline().insertSlide(wordless('John 3:16'), 0);
  stop = fetchMissingWords();
  await vi.advanceTimersByTimeAsync(1000);
  // One call, not more: a failed slide is passed over until something gives reason to try again.
  expect([words('John 3:16'), timeline().rehydration.failed.length, calls.total]).toEqual(['', 1, 1]);

  // Only the change from offline to online counts, so the store has to go offline first.
  useOnlineStatusStore.setState({ isOnline: false });
  useOnlineStatusStore.setState({ isOnline: true });
  await vi.advanceTimersByTimeAsync(1000);
  expect(calls.total).toBe(2);

  isReachable = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect([words('John 3:16'), timeline().rehydration.failed.length, calls.total]).toEqual([
    'Words of 16.',
    0,
    3,
  ]);
});
