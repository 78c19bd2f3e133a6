/*
 * Runs live commands, keys and automatic presentations against a small service and checks which
 * slide is live afterwards, or the reason for a refusal. The service holds welcome, a song of six
 * slides and notices, and is opened anew for each test. Time comes from a clock that stands still
 * until letTimePass moves it, which keeps later steps from being taken for part of a double click;
 * run makes that call itself.
 */
import type { ControlAction } from '@shared/controlLink/protocol';
import type { LiveCommand } from '@shared/frames/liveCommand';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createControlLinkCommandQueue } from '@/services/controlLink/commandQueue';
import { autoPresent, presentTimelineSlide } from '@/services/live/autoPresent';
import { liveSlideId, openService } from '@/services/live/testing/service';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { PresetResolver } from '@/stores/presets/presetResolver';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { type LiveCommandContext, runLiveCommand } from './runLiveCommand';
import { livePlace } from './serviceItems';
import { createWorkspaceKeyHandler } from './workspaceKeys';

const labelled = (sectionLabel: string) => ({ kind: 'songLyrics' as const, metadata: { sectionLabel } });

/**
 * Never set back, so each test starts later than the last step of the one before it.
 */
let clock = 0;

/** The navigation takes the same key twice within 50 ms for a double click. */
function letTimePass(ms = 100): void {
  clock += ms;
}

/** Answers the slide that is live afterwards, or why nothing was done. */
async function run(command: LiveCommand, context?: LiveCommandContext) {
  letTimePass();
  const result = await runLiveCommand(command, context);
  // A command that only cues answers the slide that was live already.
  return result.kind === 'done' ? liveSlideId() : result.reason;
}

const presentItem = (number: number) => run({ kind: 'goToItem', present: true }, { number });

beforeEach(() => {
  vi.spyOn(performance, 'now').mockImplementation(() => clock);
  letTimePass();
  startWithOutputs();
  // chorusEnd carries the same label as chorus before it, so it goes on with that section;
  // lastChorus comes after V2 and starts one anew.
  openService('welcome Song[title,verse,chorus,chorusEnd,verse2,lastChorus] notices', {
    groups: { Song: { kind: 'SONG' } },
    slides: {
      title: { kind: 'songTitle' },
      verse: labelled('Verse'),
      chorus: labelled('Chorus'),
      chorusEnd: labelled('Chorus'),
      verse2: labelled('V2'),
      lastChorus: labelled('Chorus'),
    },
  });
});

test('cueing an item presents nothing, and "next" then starts it', async () => {
  await presentItem(1);

  expect(await run({ kind: 'navigateItem', direction: 'next' })).toBe('welcome');
  // The cue for Song is replaced by one for notices before anything is shown, so the next step
  // skips the song.
  expect(await run({ kind: 'goToItem' }, { number: 3 })).toBe('welcome');
  expect(await run({ kind: 'navigate', direction: 'next' })).toBe('notices');
  expect(await run({ kind: 'navigate', direction: 'next' })).toBe('slideOutOfRange');
  expect(await run({ kind: 'navigateItem', direction: 'next' })).toBe('itemOutOfRange');
});

// Without the title, Song has five slides, so number 1 is verse and 6 lies past the end. A number
// of 1.5 finds no entry, and the title setting means nothing for welcome, which is no song.
test.each([
  [2, 1, true, 'title'],
  [2, 1, false, 'verse'],
  [2, 6, false, 'slideOutOfRange'],
  [2, 0, false, 'slideOutOfRange'],
  [2, 1.5, true, 'slideOutOfRange'],
  [1, 1, false, 'welcome'],
  [1, 2, true, 'slideOutOfRange'],
])('in item %i, slide %d (title counted: %s) is %s', async (item, number, counts, expected) => {
  await run({ kind: 'goToItem' }, { number: item });
  expect(await run({ kind: 'goToSlide' }, { number, countsTitleSlide: () => counts })).toBe(expected);
});

test('jumping to a section goes from one start of it to the next, and wraps round', async () => {
  const jump = (section: string) => run({ kind: 'jumpToSection', section });
  expect(await jump('chorus')).toBe('noCurrentItem');

  await presentItem(2);
  const visited = [];
  // The chorus starts at positions 2 and 5, so from title the jumps go to 2, to 5 and back to 2.
  // "Verse 1" finds the unnumbered Verse, and plain "verse" then goes on to V2.
  for (const section of ['chorus', 'chorus', 'chorus', 'Verse 1', 'verse', 'bridge'])
    visited.push(await jump(section));

  expect(visited).toEqual(['chorus', 'lastChorus', 'chorus', 'verse', 'verse2', 'sectionNotFound']);
});

test('after a change of version, its song is still on the screens and every hand goes on from there', async () => {
  await presentItem(2);
  await run({ kind: 'jumpToSection', section: 'chorus' });
  openService('Song[otherVerse,sameChorus,bridge,laterChorus] notices', {
    groups: { Song: { kind: 'SONG' } },
    slides: {
      otherVerse: labelled('Verse'),
      sameChorus: { ...labelled('Chorus'), content: 'chorus' },
      bridge: labelled('Bridge'),
      laterChorus: labelled('Chorus'),
    },
  });

  // In the new version item 2 is notices. The cue doesn't move livePlace, which goes by the slide
  // on the screens.
  await run({ kind: 'goToItem' }, { number: 2 });
  expect(livePlace(useUnifiedStore.getState())).toMatchObject({ itemId: 'Song', section: 'Chorus' });
  const { targetOfStep } = useUnifiedStore.getState().navigation;
  // "Next" shows what is cued, while "previous" goes back from the live chorus.
  expect([targetOfStep('previous')?.item.slideId, targetOfStep('next')?.item.slideId]).toEqual([
    'otherVerse',
    'notices',
  ]);

  // The cue goes back to Song so that the jump searches it. The live chorus is now at position 1,
  // so the next start is laterChorus at 3.
  await run({ kind: 'goToItem' }, { number: 1 });
  expect(await run({ kind: 'jumpToSection', section: 'chorus' })).toBe('laterChorus');
});

/** Heard by AutoPilot, or shown from the library. */
const showVerse = () =>
  autoPresent(
    { reference: 'John 3:16', text: 'For God so loved', version: 'KJV', presetId: '' },
    { confidence: 1, source: 'verse-detection' },
  );

test.each<[string, (direction: 'next' | 'previous') => Promise<unknown>]>([
  ['a Stream Deck', (direction) => run({ kind: 'navigate', direction })],
  ['the keyboard', (direction) => useUnifiedStore.getState().navigation.navigate(direction)],
])('%s goes on where the service was, and first returns to the slide that was replaced', async (_, step) => {
  await presentItem(2);
  await step('next');
  await showVerse();
  letTimePass();
  await step('next');
  expect(liveSlideId()).toBe('chorus');

  await showVerse();
  await showVerse();
  for (const expected of ['chorus', 'verse']) {
    letTimePass();
    await step('previous');
    expect(liveSlideId()).toBe(expected);
  }

  await presentTimelineSlide('slide:notices', { confidence: 1, source: 'verse-detection' });
  letTimePass();
  // Steps back to the slide that notices replaced, not to lastChorus, the one before it in the
  // service.
  await step('previous');
  expect(liveSlideId()).toBe('verse');
});

test('what was cued is shown by the next "next" of any hand, and a cued slide that is live is none', async () => {
  await presentItem(2);
  await run({ kind: 'goToItem' }, { number: 3 });
  await showVerse();
  letTimePass();
  await useUnifiedStore.getState().navigation.navigate('next');
  expect(liveSlideId()).toBe('notices');

  await run({ kind: 'navigateItem', direction: 'previous' });
  // A cue doesn't steer "previous": it goes from notices to the slide before it, not to the title
  // of the cued song.
  expect(await run({ kind: 'navigate', direction: 'previous' })).toBe('lastChorus');
  await run({ kind: 'goToItem' }, { number: 1 });
  // Song is live already at lastChorus, so cueing it takes back the cue for welcome, and "next"
  // just goes on.
  await run({ kind: 'goToItem' }, { number: 2 });
  expect(await run({ kind: 'navigate', direction: 'next' })).toBe('notices');
});

test('a cued song that AutoPilot has begun goes on from there', async () => {
  await presentItem(1);
  await run({ kind: 'goToItem' }, { number: 2 });
  await presentTimelineSlide('child:Song:verse', { confidence: 1, source: 'verse-detection' });
  letTimePass(500);
  expect(await run({ kind: 'navigate', direction: 'next' })).toBe('chorus');
});

test('a key goes on from a slide that was clicked in the checklist, even before that is up', async () => {
  await presentItem(1);
  letTimePass();
  // Not awaited until the key has been pressed, so that the step starts while the click is still
  // on its way.
  const clicked = presentTimelineSlide('child:Song:verse', { confidence: 1, source: 'operator' });
  await useUnifiedStore.getState().navigation.navigate('next');
  await clicked;
  expect(liveSlideId()).toBe('chorus');
  expect(useUnifiedStore.getState().navigation.currentKey).toBe('child:Song:chorus');
});

test('every key press counts, but a held key does not run ahead of the screens', async () => {
  const onKeyDown = createWorkspaceKeyHandler();
  const press = (init?: KeyboardEventInit) =>
    onKeyDown(new KeyboardEvent('keydown', { key: 'ArrowRight', ...init }));

  press();
  // Dropped, since the first press is still waiting; the Alt press names no key of the table. The
  // three others lead to welcome, title and verse.
  press({ repeat: true });
  press({ altKey: true });
  press();
  press();

  await vi.waitFor(() => expect(liveSlideId()).toBe('verse'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(useUnifiedStore.getState().navigation.currentKey).toBe('child:Song:verse');
});

test('a slide that never comes holds up neither the next press nor a clearing of the screens for long', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The slide "stuck" never gets past resolving its preset, whereas photo, a media slide, still
  // comes.
  vi.spyOn(PresetResolver, 'resolve').mockImplementation(() => new Promise(() => {}));
  openService('stuck photo', { slides: { photo: { kind: 'media', relPath: 'photo.jpg' } } });
  const onKeyDown = createWorkspaceKeyHandler();

  onKeyDown(new KeyboardEvent('keydown', { key: 'ArrowRight' }));
  onKeyDown(new KeyboardEvent('keydown', { key: 'ArrowRight' }));
  // The time after which createTurns lets the second press go ahead.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(liveSlideId()).toBe('photo');

  const queue = createControlLinkCommandQueue(vi.fn(), vi.fn());
  const ask = (action: ControlAction) => queue.handle({ requestId: '', deadline: Infinity, action });
  ask({ kind: 'navigate', direction: 'previous' });
  ask({ kind: 'clearAll' });
  await vi.advanceTimersByTimeAsync(1_000);
  expect(selectIsAllCleared(useHiddenLayersStore.getState())).toBe(true);
});
