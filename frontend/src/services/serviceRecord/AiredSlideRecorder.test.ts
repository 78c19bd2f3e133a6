/*
 * Drives AiredSlideRecorder through a stubbed serviceRecordAPI and checks what crosses the bridge,
 * and in which order. Each call lands in `sent` with its channel, and takes its answer from
 * `replies`, or a success once those run out. The recorder works through a queue, so a test has to
 * wait for a request before it reads it, which `air` does for appends. The cases follow what the
 * recorder remembers between airings: the running order it has sent, the songs whose words it has
 * sent, and a service that it could not end.
 */
import type { AppendRequest, FinalizeRequest, FlushRequest } from '@shared/bridge/serviceRecord';
import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import type { SlideV3 } from '@shared/timeline/slide';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { AiredSlideRecorder } from './AiredSlideRecorder';

const VERSE_ONE = 'Come thou fount of every blessing';
const VERSE_TWO = 'Tune my heart to sing thy grace';
const ENDED = { startedAt: 1, endedAt: 2, endReason: 'quiet', countsAsService: true } as const;

/**
 * Four items in the running order, of which the song holds three slides. The emphasis marks in one
 * and the line break in two must not change the run keys, which are compared with those of the
 * plain verses.
 */
const timeline = timelineOf('Song[title,one,two] verse notes hymn', {
  groups: { Song: { kind: 'SONG' } },
  slides: {
    hymn: { kind: 'songTitle', title: 'Hymn 245' },
    title: { kind: 'songTitle', title: 'Come Thou Fount', content: 'Come Thou Fount of many words' },
    one: { kind: 'songLyrics', content: `**${VERSE_ONE}**`, ref: 'a note' },
    two: { kind: 'songLyrics', content: 'Tune my heart\nto sing thy grace' },
    verse: { kind: 'verse', ref: ' John 3:16 ', version: ' kjv', content: 'For God so loved the world' },
    notes: { content: 'Three things to take home today' },
  },
});

const refused = { ok: false, success: false, error: 'Service record storage failed' };
const sent: [string, AppendRequest | FinalizeRequest | FlushRequest][] = [];
let replies: object[];
let recorder: AiredSlideRecorder;

beforeEach(() => {
  sent.length = 0;
  replies = [];
  const serve = (channel: string) => async (request: AppendRequest) => {
    sent.push([channel, request]);
    // The success has no recordId. Only a recordId of null makes the recorder forget what it sent,
    // so this answer counts as recorded.
    return replies.shift() ?? { ok: true, success: true, record: null };
  };
  vi.stubGlobal('serviceRecordAPI', {
    append: serve('append'),
    finalize: serve('finalize'),
    flush: serve('flush'),
  });
  recorder = new AiredSlideRecorder({
    timeline: () => timeline,
    teamId: () => 'grace',
    whenIdle: async () => {},
  });
});

async function air(id: string, changes: Partial<SlideV3> = {}): Promise<AppendRequest> {
  const slide = timeline.slides.get(id);
  if (!slide) throw new Error(`No slide ${id}`);

  recorder.record({ ...slide, ...changes });
  // Record returns before its append has run. The wait looks at the last request only, so two
  // airings in a row need different slide ids.
  await vi.waitFor(() => expect(sent.at(-1)?.[1]).toMatchObject({ entry: { slideId: id } }));
  return sent.at(-1)?.[1] as AppendRequest;
}

it('sends what aired, but no word of it', async () => {
  const { entry, teamId, snapshot } = await air('one');
  expect(entry).toEqual({ at: expect.any(Number), slideId: 'one', groupId: 'Song', kind: 'songLyrics' });
  expect([teamId, snapshot?.items.map(({ id }) => id)]).toEqual([
    'grace',
    ['Song', 'verse', 'notes', 'hymn'],
  ]);

  // The first append brought the running order, so this one goes without. The spaces around the
  // reference and the version are trimmed off.
  const verse = await air('verse');
  expect(verse.entry).toMatchObject({ ref: 'John 3:16', version: 'kjv', licensed: false });
  expect(verse.snapshot).toBeUndefined();
  expect(JSON.stringify(sent)).not.toMatch(/blessing|heart|loved/i);
});

it("sends a song's words whole with its first slide, and a slide's own from then on", async () => {
  // The same join as the recorder makes of the group's slides. The title's own content is left
  // out, as a title has no words to check.
  const song = overlapRunKeys(`${VERSE_ONE}\n${VERSE_TWO}`);

  expect((await air('title')).checkRunKeys).toEqual(song);
  expect((await air('two')).checkRunKeys).toEqual(overlapRunKeys(VERSE_TWO));
  expect((await air('notes')).checkRunKeys).toBeUndefined();
  // A hymn of which only the number is shown has no words to miss.
  await air('hymn');
  expect(sent.some(([, request]) => 'uncheckedAiring' in request)).toBe(false);

  // The next service has a record of its own.
  await recorder.finalize(ENDED);
  expect((await air('title')).checkRunKeys).toEqual(song);
});

it("sends a loop's own next slide only for its words", async () => {
  recorder.record({ ...timeline.slides.get('notes'), kind: 'slide', presetId: '' }, true);
  recorder.record({ ...timeline.slides.get('verse'), kind: 'verse', presetId: '' }, true);
  // Flush takes its place in the queue behind the append, so once it settles both have been sent.
  // The notes slide has no words and was dropped before it was queued.
  await recorder.flush();
  expect(sent).toMatchObject([
    ['append', { entry: { slideId: 'verse' }, isByItself: true }],
    ['flush', {}],
  ]);
});

// The first case loses only its words, and says so with uncheckedAiring. In the other two the full
// entry fails validation, so the airing is sent without its verse fields.
test.each([
  ['a verse whose text is withheld', 'verse', { content: undefined }, { uncheckedAiring: true }],
  ['an odd translation code', 'verse', { version: 'K/V' }, { entry: { slideId: 'verse', kind: 'verse' } }],
  ['a reference with words in it', 'verse', { ref: 'John 3:16 For God so' }, { entry: { slideId: 'verse' } }],
])('%s leaves a gap, and no more', async (_case, id, changes, expected) => {
  const request = await air(id, changes);

  expect(request).toMatchObject(expected);
  if (!('uncheckedAiring' in expected)) expect(request.entry).not.toHaveProperty('ref');
});

it('sends the running order and the words again after a failure', async () => {
  replies = [refused];
  await air('one');

  // The refusal made the recorder forget both the running order and the song, so a slide that
  // would have brought only its own words brings the whole song's.
  const { snapshot, checkRunKeys } = await air('two');
  expect(snapshot?.items).toHaveLength(4);
  expect(checkRunKeys).toEqual(expect.arrayContaining(overlapRunKeys(VERSE_ONE)));
});

it('ends a service whose end failed before anything more is added to its record', async () => {
  await air('one');
  // The first refusal meets finalize itself, the second the retry that comes before the next
  // append. That append is then given up, and its airing is not recorded.
  replies = [refused, refused];
  expect(await recorder.finalize(ENDED)).toBeNull();

  recorder.record({ ...timeline.slides.get('two'), kind: 'songLyrics', presetId: '' });
  // The earlier service still holds the place, so it is sent a third time and this one is not sent
  // at all.
  await recorder.finalize({ ...ENDED, startedAt: 50, endedAt: 60 });
  await air('two');

  const ends = sent.flatMap(([channel, request]) => (channel === 'finalize' ? request : []));
  expect(ends).toEqual([ENDED, ENDED, ENDED]);
  expect(sent.map(([channel]) => channel)).toEqual(['append', 'finalize', 'finalize', 'finalize', 'append']);
});

it('makes the record durable with the running order of the moment', async () => {
  await air('one');
  await recorder.flush();

  expect(sent.at(-1)).toMatchObject(['flush', { snapshot: { items: [{ kind: 'song' }, {}, {}, {}] } }]);
});
