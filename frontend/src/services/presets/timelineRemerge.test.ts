/*
 * Runs the timeline watcher against a stubbed preset library and the real stores. Each test puts
 * one song slide in the timeline, starts the watcher, changes a preset, a group or the slide, and
 * looks at the merge that results. The watcher works in a microtask and loads presets
 * asynchronously, so most results are polled for. Cleaning up through onTestFinished stops the
 * watcher, which would otherwise react to the next test's changes.
 */
import { presetOf, shownTexts, textNode } from '@shared/presets/testing/presetOf';
import type { SlideV3 } from '@shared/timeline/slide';
import { expect, it, onTestFinished } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { newGroup } from '@/utils/timeline/groups/groupRecords';
import { keepTimelineMerged, remergeTimelineSlides } from './timelineRemerge';

/**
 * The canvas carries the id, so that the merged canvas names the design that was used.
 */
const song = (id: string) =>
  presetOf([textNode('song-lyrics')], { id, category: 'song', canvasBackground: id });
/**
 * Has no mergedData, as a slide that was never merged, so the first pass has to make it.
 */
const stored: SlideV3 = { id: 'slide', kind: 'songLyrics', presetId: 'own', content: 'Amazing grace' };

const slide = () => useUnifiedStore.getState().timeline.slides.get('slide');
const expectCanvas = (canvas: string) => expect.poll(() => slide()?.mergedData?.canvas).toBe(canvas);

/**
 * Replaces the slides and their order but leaves the groups alone, so a group may be set before or
 * after. isHydrating must be false, because no slide counts as outdated while the timeline loads.
 */
function setTimeline(only: SlideV3 = stored): void {
  slicePatcher(
    useUnifiedStore.setState,
    'timeline',
  )({ slides: new Map([[only.id, only]]), timelineOrder: [only.id], isHydrating: false });
}

it('follows an edit, an undo that brings an old merge back, and a deletion', async () => {
  await stubPresetLibrary(song('default'), song('own'));
  setTimeline();
  onTestFinished(keepTimelineMerged());
  await expectCanvas('own');
  const beforeEdit = slide();
  expect(shownTexts(beforeEdit?.mergedData?.nodes)).toEqual({ 'song-lyrics': 'Amazing grace' });
  // An old row has no layout, and a slide without one is refused on its way to the screens.
  expect(beforeEdit?.layout).toBe('lyrics');

  await usePresetStore.getState().updatePreset('own', { canvasBackground: 'edited' });
  await expectCanvas('edited');

  // Puts back the slide with its merge from before the edit, as an undo would. The watcher has to
  // notice that this merge no longer fits the preset.
  setTimeline(beforeEdit);
  await expectCanvas('edited');

  await usePresetStore.getState().deletePreset('own');
  await expectCanvas('default');
  // Only the look falls back to the default. The slide goes on naming its own design.
  expect(slide()?.presetId).toBe('own');
});

it.each([
  ['names a design by the id under which the other computers of the church find it', [], 'theirs'],
  ['but by its own where another design here has that id', [song('theirs')], 'own'],
])('%s', async (_, others, name) => {
  await stubPresetLibrary(song('own'), ...others);
  const { catalog } = usePresetStore.getState();
  // Gives 'own' a second id, 'theirs'. The slide and its group should both take that name, unless
  // the catalog already has a design whose real id is 'theirs', as in the second row.
  usePresetStore.setState({
    catalog: catalog.map((entry) => ({ ...entry, sharedId: entry.id === 'own' ? 'theirs' : undefined })),
  });
  setTimeline();
  const group = { ...newGroup('SONG', 'Hymn', { childIds: ['slide'], presetId: 'own' }), id: 'hymn' };
  slicePatcher(useUnifiedStore.setState, 'timeline')({ groups: new Map([['hymn', group]]) });
  onTestFinished(keepTimelineMerged());
  await expectCanvas('own');
  expect(slide()?.presetId).toBe(name);
  expect(useUnifiedStore.getState().timeline.groups.get('hymn')?.presetId).toBe(name);
});

it("shows a song's name and number on its lyrics, as the group has them, and keeps neither on the slide", async () => {
  const nodes = [
    textNode('song-lyrics'),
    textNode('song-title'),
    textNode('song-number'),
    textNode('song-copyright'),
  ];
  await stubPresetLibrary(presetOf(nodes, { id: 'own', category: 'song' }));
  const nameSong = (title: string) => {
    const group = {
      ...newGroup('SONG', title, { childIds: ['slide'], songMetadata: { songNumber: '234' } }),
      id: 'hymn',
    };
    slicePatcher(useUnifiedStore.setState, 'timeline')({ groups: new Map([['hymn', group]]) });
  };
  const texts = () => shownTexts(slide()?.mergedData?.nodes);
  nameSong('Amazing Grace');
  // The parentId leads to the group, from which the title and number are taken.
  setTimeline({ ...stored, parentId: 'hymn' });
  onTestFinished(keepTimelineMerged());
  await expect
    .poll(texts)
    .toEqual({ 'song-lyrics': 'Amazing grace', 'song-title': 'Amazing Grace', 'song-number': '234' });

  // The copy mark is left off on the screens: 'New Britain (Copy)' is shown as 'New Britain'.
  // Changing the group alone must be enough to merge its slide again.
  nameSong('New Britain (Copy)');
  await expect.poll(texts).toMatchObject({ 'song-title': 'New Britain' });
  // The title is lent to the slide for the merge only, so that the group stays the one place that
  // holds it.
  expect(slide()).not.toHaveProperty('title');
});

it('keeps a design that another computer deletes during a show until the show is over', async () => {
  const { files } = await stubPresetLibrary(song('default'), song('own'));
  setTimeline();
  onTestFinished(keepTimelineMerged());
  await expectCanvas('own');

  const { setPresentationLive } = useNotificationStore.getState();
  setPresentationLive(true);
  files.delete('own');
  // As when the operator looks at the designs.
  await usePresetStore.getState().refresh();
  // Awaited directly, since polling for 'own' would pass at once on the merge that was there
  // before.
  await remergeTimelineSlides();
  expect(slide()?.mergedData?.canvas).toBe('own');

  setPresentationLive(false);
  await usePresetStore.getState().refresh();
  await expectCanvas('default');
});

it('settles on the built-in preset while the own one cannot be read, and returns to it', async () => {
  const { files } = await stubPresetLibrary(song('own'));
  files.clear();
  setTimeline();
  onTestFinished(keepTimelineMerged());
  await expect.poll(() => slide()?.mergedData?.presetId).toBe('builtin-song');

  // The slide has kept its presetId, so a refresh that finds the file is enough to bring its
  // design back.
  files.set('own', song('own'));
  await usePresetStore.getState().refresh();
  await expectCanvas('own');
});
