import type { VersePayload } from '@shared/autopilot/listening';
import { listeningChannels } from '@shared/bridge/ai';
import { beforeEach, expect, it, vi } from 'vitest';
import { VerseIngest } from './VerseIngest';

const VERSES_IN_CHAPTER = 20;
const TEXTS: Record<number, string> = {
  17: 'For God sent not his Son into the world',
  18: 'He that believeth',
};

let pushed: [channel: string, payload: unknown][];
let verses: VerseIngest;

beforeEach(() => {
  // The odd 999 ms show that the page's timestamp is rounded down to whole seconds, here 1000. The
  // full number appears in the group ids.
  vi.useFakeTimers({ now: 1_000_999 });
  pushed = [];
  verses = new VerseIngest({
    bibles: {
      lookupPassage({ book, chapter, verseStart = 1, verseEnd = verseStart }) {
        // Chapters end at verse 20, and Jubilees has no verses. So 19-25 yields two verses, and
        // Jubilees 3:1 yields an empty list.
        const last = Math.min(verseEnd, book === 'Jubilees' ? 0 : VERSES_IN_CHAPTER);
        const numbers = Array.from(
          { length: Math.max(0, last - verseStart + 1) },
          (_, at) => verseStart + at,
        );
        return numbers.map((verse) => {
          return {
            book,
            chapter,
            verse,
            text: TEXTS[verse] ?? `Words of verse ${verse}`,
            translation: 'KJV',
          };
        });
      },
    },
    transcript: { logVerseBroadcast: () => {} },
    activity: { enqueue: () => {} },
    tellPages: ({ name }, payload) => void pushed.push([name, payload]),
  });
});

function hear(verseStart: number, verseEnd?: number, book = 'John', confidence = 0.9): void {
  const displayText = `${book} 3:${verseStart}${verseEnd ? `-${verseEnd}` : ''}`;
  verses.ingest({ book, chapter: 3, verseStart, verseEnd, displayText, confidence });
}

/**
 * Group payloads spell the field `verseText`, so the underscore tells the two kinds apart.
 */
const isVerse = (payload: unknown): payload is VersePayload => JSON.stringify(payload).includes('verse_text');
const shown = () => pushed.map(([, payload]) => payload).filter(isVerse);
const shownReferences = () => shown().map(({ verse_reference }) => verse_reference.display_text);

it('drops the repeats of one detection, and not a second reading', () => {
  hear(16);
  vi.advanceTimersByTime(4000);
  // A range of one verse counts as the same detection as the bare verse, and exactly 4000 ms still
  // lies within the window.
  hear(16, 16);
  expect(shown()).toHaveLength(1);

  // Now 4001 ms after the first hearing. The dropped repeat did not extend the window.
  vi.advanceTimersByTime(1);
  hear(16);
  expect(shown()).toHaveLength(2);
  expect(shown()[0]).toMatchObject({ detection_timestamp: 1000, verse_text: 'Words of verse 16' });
});

it('lets a verse through again once it is heard clearly', () => {
  // 0.4 is shown because it is the first, 0.5 is no clearer and is dropped, 0.9 crosses the
  // threshold, and 0.95 adds nothing after a clear one.
  for (const confidence of [0.4, 0.5, 0.9, 0.95]) hear(16, undefined, 'John', confidence);
  expect(shown().map(({ context_filter }) => context_filter.confidence)).toEqual([0.4, 0.9]);
});

it('lets a confirmed verse through at once, and then follows its reading', () => {
  const passage = {
    book: 'John',
    chapter: 3,
    verseStart: 16,
    verseEnd: 18,
    displayText: '',
    confidence: 0.4,
  };
  const prompt = { promptId: 'meant?', timeoutMs: 20_000, ...passage };
  verses.ingest(passage);
  verses.noteQuestion(prompt);
  verses.noteAnswer({ promptId: 'meant?', decision: 'confirm' });
  verses.ingest(passage);
  // The confirmation was used up by the hearing before, so this one is a plain repeat at 0.4 and
  // is dropped.
  verses.ingest(passage);
  // Verse 17 is shown with confidence 1, since the confirmed hearing raised the members of the
  // whole group.
  verses.followReading('For God sent not his Son');
  expect(shown().map(({ context_filter }) => context_filter.confidence)).toEqual([0.4, 1, 1]);
});

it('shows the first verse of the range just heard, also where it joins an earlier one', () => {
  hear(16, 18);
  hear(19, 20);

  expect(pushed.map(([name]) => name)).toEqual([
    listeningChannels.onVerseGroupDetected.name,
    listeningChannels.onVerseDetected.name,
    listeningChannels.onVerseGroupUpdated.name,
    listeningChannels.onVerseDetected.name,
  ]);
  // The joined group keeps the id it was first announced under, though it now reaches verse 20.
  expect(pushed[2]?.[1]).toMatchObject({
    groupId: 'grp-1000999-John-3-16-18',
    displayText: 'John 3:16-20',
    members: [16, 17, 18, 19, 20].map((verseNumber) => ({ verseNumber })),
  });
  expect(shownReferences()).toEqual(['John 3:16', 'John 3:19']);
});

it('writes references as the slides do, and not as the relay does', () => {
  hear(1, 2, 'Psalms');
  hear(3, 4, 'Psalms');
  hear(7, undefined, 'Psalms');

  expect(shownReferences()).toEqual(['Psalm 3:1', 'Psalm 3:3', 'Psalm 3:7']);
  expect(pushed[0]?.[1]).toMatchObject({ displayText: 'Psalm 3:1-2' });
  // Index 1 is the first verse itself, so the update of the group is the third push.
  expect(pushed[2]?.[1]).toMatchObject({ displayText: 'Psalm 3:1-4' });
});

it('keeps ranges apart that have a gap between them, and finds a single verse in its range', () => {
  hear(1, 3);
  // Verse 4 is missing between the two, so they stay two groups. Verse 6 then takes its id from
  // the second.
  hear(5, 7);
  hear(6);

  expect(shown().map(({ id }) => id)).toEqual([
    'grp-1000999-John-3-1-3-v1',
    'grp-1000999-John-3-5-7-v5',
    'grp-1000999-John-3-5-7-v6',
  ]);
});

it('moves on with the reading, once', () => {
  hear(16, 18);
  const read = () => verses.followReading('…for God sent, not his Son!');

  read();
  vi.advanceTimersByTime(89_999);
  read();
  // Verse 18 has only three words here, fewer than a match needs, so it cannot be reached by
  // reading.
  verses.followReading('He that');
  expect(shownReferences()).toEqual(['John 3:16', 'John 3:17']);

  // Completes 90,000 ms since verse 17 was shown, the first moment at which it may be shown again.
  vi.advanceTimersByTime(1);
  read();
  expect(shown()).toHaveLength(3);

  verses.reset();
  vi.advanceTimersByTime(90_000);
  // The reset forgot the groups, so there is no passage left to follow even after the cooldown.
  read();
  expect(shown()).toHaveLength(3);
});

it('still shows what the Bible on this computer lacks', () => {
  // Only two of the seven verses exist, so no group is made. The text holds those two, while the
  // reference keeps the range as heard.
  hear(19, 25);
  hear(1, undefined, 'Jubilees');

  expect(shown()).toMatchObject([
    { verse_text: 'Words of verse 19 Words of verse 20', verse_reference: { verseEnd: 25 } },
    { verse_text: 'Jubilees 3:1' },
  ]);
});
