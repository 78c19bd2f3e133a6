/*
 * Checks how navigation moves through a service: stepping over slides and groups, quick or failing
 * requests, and keeping the place in a song whose version changes. Each test opens a service from
 * a sketch, records what gets presented and then steps or jumps by key. Time is faked, so
 * debouncing and timeouts run without real waiting.
 */
import type { SongData } from '@shared/song/song';
import { aSlide } from '@shared/timeline/testing/timelineOf';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { commitPendingTimelineHistory, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { navigation, openService, recordPresentations, sketch, timeline } from './testing/service';

/**
 * Moves on by a minute for each test, so a request made in one test is never recent in the next.
 */
let clock = Date.now();

beforeEach(() => {
  clock += 60_000;
  vi.useFakeTimers({ now: clock });
});

afterEach(() => vi.useRealTimers());

async function stepToTheEnd(): Promise<string | undefined> {
  // Ends at the first step that is refused and returns its reason, which lets a test tell the end
  // of the timeline from another failure.
  while (true) {
    const { ok, reason } = await navigation().navigate('next');
    if (!ok) return reason;
  }
}

describe('stepping', () => {
  it.each([
    [false, 'G(a,b) H(c) s'],
    [true, 'G[a,b] H[c] s'],
  ])(
    'shows every slide once, opening groups on the way (closing them: %s)',
    async (autoCollapseEnabled, after) => {
      openService('G[a,b] H[c] s');
      useUnifiedStore.setState({ navigation: { ...navigation(), autoCollapseEnabled } });
      const presented = recordPresentations();

      expect(await stepToTheEnd()).toBe('At end of timeline');
      expect(presented).toEqual(['a', 'b', 'c', 's']);
      expect(sketch()).toBe(after);
    },
  );

  // The last column lists what is presented after b. A closed group is entered again for c, and
  // after a removal the steps go on with what followed.
  it.each<[string, () => void, string[]]>([
    ['it is removed', () => timeline().removeSlide('b'), ['c', 'd']],
    ['it goes with its successor', () => timeline().removeMultiple(['b', 'c']), ['d']],
    ['its group is removed', () => timeline().removeSlide('G'), ['d']],
    ['its group is closed', () => timeline().collapseGroup('G'), ['c', 'd']],
    ['its group is dissolved', () => timeline().ungroup('G'), ['c', 'd']],
  ])('goes on from the live slide when %s', async (_, change, rest) => {
    openService('a G(b,c) d');
    const presented = recordPresentations();
    await navigation().goToKey('child:G:b');

    change();
    await stepToTheEnd();
    expect(presented).toEqual(['b', ...rest]);
  });

  // Covers a removed live slide at the end and in the middle, both at the top level and in a
  // group.
  it.each([
    ['a b', 'slide:b'],
    ['a b c', 'slide:b'],
    ['G(a,b,c)', 'child:G:b'],
    ['G(a,b) c', 'child:G:b'],
  ])('in "%s", shows what takes the place of %s once that was removed while live', async (service, key) => {
    openService(service);
    const presented = recordPresentations();
    await navigation().goToKey(key);

    timeline().removeSlide('b');
    const added = aSlide('new', { presetId: '' });
    // Index 1 is the place b had, so the next step has to show the new slide and not skip past it.
    // Inserting into a group is tested for success, hence the id is taken from the slide itself.
    const id = timeline().groups.has('G')
      ? timeline().insertSlideIntoGroup('G', added, 1) && added.id
      : timeline().insertSlide(added, 1);
    await navigation().navigate('next');

    expect(presented).toEqual(['b', id]);
  });
});

describe('the queue', () => {
  it('presents only the newest of quick requests, and a double click once', async () => {
    openService('a b c');
    const presented = recordPresentations();

    // None of the three is awaited before the next is made. The position still advances three
    // times, to c, but only the last request presents its slide.
    const answers = await Promise.all([1, 2, 3].map(() => navigation().navigate('next')));
    expect(answers.map((answer) => answer.reason)).toEqual([
      'Superseded during conversion',
      'Superseded by a newer navigation request',
      undefined,
    ]);

    // The faked clock has not moved since c was reached, so this counts as a double click: it
    // succeeds without presenting. After 60 ms the same key presents c again.
    expect(await navigation().goToKey('slide:c')).toEqual({ ok: true, reason: 'Duplicate click debounced' });
    vi.advanceTimersByTime(60);
    await navigation().goToKey('slide:c');
    expect(presented).toEqual(['c', 'c']);
  });

  it('reports a refusal, and goes on after a slide that hangs', async () => {
    openService('a b');
    recordPresentations({ presentSlide: async () => ({ status: 'refused', reason: 'No text' }) });
    expect(await navigation().goToKey('slide:b')).toEqual({ ok: false, reason: 'No text' });

    // This conversion never settles, so the request for a can end only by its timeout.
    recordPresentations({ convertToLiveSlide: () => new Promise(() => {}) });
    const hung = navigation().goToKey('slide:a');
    const presented = recordPresentations();
    // Waits behind the hung request and presents b once that has timed out.
    const following = navigation().navigate('next');
    await vi.advanceTimersByTimeAsync(5_000);

    expect([await hung, await following]).toEqual([
      { ok: false, reason: 'convertToLiveSlide timed out' },
      { ok: true },
    ]);
    expect(presented).toEqual(['b']);
  });
});

describe('a song', () => {
  // The second line is a hidden ad-lib, so the slide's words are just "Verse words".
  const verse = {
    id: '1',
    lines: ['Verse words', 'oh yeah'],
    adLibs: [{ line: 1, group: 'manual', hidden: true }],
  };
  const chorus = { id: '2', lines: ['Chorus words'], section: 'chorus' as const };
  // The original version uses the song's own slides, of which the hidden one is never played. The
  // short version brings its own list, and the chorus is in both.
  const song: SongData = {
    id: 'song',
    title: 'Hymn',
    slides: [verse, { id: '3', lines: ['Never sung'], hidden: true }, chorus],
    versions: [
      { id: 'original', name: 'Original' },
      { id: 'short', name: 'Short', slides: [chorus, { id: '4', lines: ['Ending'] }] },
    ],
  };

  async function addSong(): Promise<string> {
    openService('');
    recordPresentations();
    vi.spyOn(SongLibraryClient, 'getSong').mockReturnValue(song);
    return (await timeline().createSongGroup({ id: 'song' }, 0)) ?? '';
  }

  // A title slide has no content, so its title stands in.
  const wordsOf = (groupId: string) =>
    timeline()
      .getGroupChildren(groupId)
      .map((slide) => slide.content ?? slide.title);

  it('keeps the position on the chorus through a change of version and its undo', async () => {
    const id = await addSong();
    expect(wordsOf(id)).toEqual(['Hymn', 'Verse words', 'Chorus words']);
    await stepToTheEnd();
    // Separates adding the song from the swap, so the undo below takes back only the swap.
    commitPendingTimelineHistory();

    expect(await timeline().swapSongVersion(id, 'short')).toBe('swapped');
    expect(wordsOf(id)).toEqual(['Hymn', 'Chorus words', 'Ending']);
    expect(timeline().getGroupV3(id)).toMatchObject({
      isExpanded: true,
      songMetadata: { versionName: 'Short' },
    });
    // The chorus was live at index 2, after title and verse. In the short version it follows the
    // title directly, at index 1, and the undo returns it to 2.
    expect(navigation().getCurrentItem()?.indexInGroup).toBe(1);

    undoTimeline();
    expect(navigation().getCurrentItem()?.indexInGroup).toBe(2);
  });

  it('refuses a change of version that would overwrite an edit made meanwhile', async () => {
    const id = await addSong();
    // Left unawaited on purpose: the chorus moves from index 2 to 1 while the swap is still under
    // way, and that order has to survive.
    const swap = timeline().swapSongVersion(id, 'short');
    timeline().reorderGroupChildren(id, 2, 1);

    expect(await swap).toBe('refused');
    expect(wordsOf(id)).toEqual(['Hymn', 'Chorus words', 'Verse words']);
  });
});
