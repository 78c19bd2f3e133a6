/*
 * Plays one show from start to end against a stubbed preset library, with the real watcher merging
 * the timeline. A design saved elsewhere during the show is held back while its photo is missing,
 * then joins the catalog. The edit to an already known design waits until the show is over. Each
 * stage is checked by reading the canvas of every merged slide.
 */
import { presetOf, textNode } from '@shared/presets/testing/presetOf';
import { expect, it, onTestFinished, vi } from 'vitest';
import { backgroundKey, useBakedBackgrounds } from '@/services/thumbnails/bakedBackgrounds';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { useMissingMediaStore } from '@/stores/presets/missingMediaStore';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { buildSongGroup } from '@/stores/timeline/buildSongGroup';
import { navigation, openService, recordPresentations, timeline } from '@/stores/timeline/testing/service';
import { refreshPresetsWhenFree } from './refreshPresetsWhenFree';
import { keepTimelineMerged } from './timelineRemerge';

/**
 * The canvas repeats the id unless given, so a slide's canvas tells which design it was merged
 * from. 'edited' marks a later version of the same id.
 */
const song = (id: string, canvasBackground = id) =>
  presetOf([textNode('song-lyrics')], {
    ...{ id, category: 'song', canvasBackground },
    modifiedAt: canvasBackground === 'edited' ? '2027-01-02' : '2027-01-01',
  });
const lyrics = (presetId: string) => ({ kind: 'songLyrics', presetId, content: 'Amazing grace' }) as const;
const ready = { status: 'ready', failures: 0 } as const;

it('uses a new design during a show once it is whole, but changes neither the slide on air nor a known design', async () => {
  vi.useFakeTimers();
  onTestFinished(() => {
    letShowRun(false);
    vi.useRealTimers();
  });
  const { files } = await stubPresetLibrary(song('default'), song('known'));
  let missing = {};
  // Its photo is on its way from the cloud, and so not called missing elsewhere.
  vi.stubGlobal('trashAPI', {
    presetsMissingAssets: async (_paths: string[], countsComing: boolean) => ({
      success: true,
      missing: countsComing ? missing : {},
    }),
  });

  openService('air next other', {
    slides: { air: lyrics('new'), next: lyrics('new'), other: lyrics('known') },
  });
  const presented = recordPresentations();
  onTestFinished(keepTimelineMerged());
  const looks = async () => {
    await vi.advanceTimersByTimeAsync(10_000);
    return [...timeline().slides.values()].map(({ mergedData }) => mergedData?.canvas);
  };
  expect(await looks()).toEqual(['default', 'default', 'known']);
  await navigation().goToKey('slide:air');
  letShowRun(true);

  files.set('new', song('new'));
  files.set('known', song('known', 'edited'));
  missing = { new: ['media-library/hills/original.jpg'] };
  // Not awaited: the promise settles only after the show, which this test ends further down, so
  // waiting here would hang.
  void refreshPresetsWhenFree();
  const added = await buildSongGroup({ title: 'Grace', presetId: 'new' });
  timeline().insertGroupWithChildren(added.group, added.children, 3);
  expect(await looks()).toEqual(['default', 'default', 'known', 'default']);

  missing = {};
  // Any change to this store makes the refresh ask again which designs are whole. Now 'new' has
  // nothing missing and enters the catalog.
  useMissingMediaStore.setState({ presetIds: new Set() });
  expect(await looks()).toEqual(['new', 'new', 'known', 'new']);
  // The slide on air got a new merge in the timeline, yet was not presented a second time.
  expect(presented).toEqual(['air']);

  useBakedBackgrounds.setState({
    [backgroundKey('known', 'lyrics')]: ready,
    [backgroundKey('new', 'lyrics')]: ready,
  });
  letShowRun(false);
  expect(await looks()).toEqual(['new', 'new', 'edited', 'new']);
  // Reading again replaced 'known' in the cache, so its picture is dropped. 'new' is still the
  // same object and keeps its own.
  expect(Object.keys(useBakedBackgrounds.getState())).toEqual(['new|lyrics']);
});
