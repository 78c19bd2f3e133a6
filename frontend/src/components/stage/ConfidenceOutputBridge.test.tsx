/*
 * Renders the stage monitor against the real stores and reads the resulting text by each element's
 * data-confidence-role. Before each test a small service is opened and the canonical presets are
 * cached and mapped to their slide kinds; a test then presents slides by key and checks what the
 * stage shows as now and next. Further tests cover media addresses, holding back for the barrier,
 * the missing preset and the clock. The stores outlive a single test, so the setup has to put them
 * in a known state each time.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { presentProjectionKey } from '@/services/live/navigationPresenter';
import { openService } from '@/services/live/testing/service';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { canonicalConfidencePresets } from '@/utils/stage/canonicalPresets';
import { confidencePresetToPresetData } from '@/utils/stage/confidencePreset';
import { ConfidenceOutputBridge } from './ConfidenceOutputBridge';

const stage = (followsLive = true) => (
  <ConfidenceOutputBridge width={960} height={540} followsLive={followsLive} />
);
/**
 * Gives undefined when no element has the role, so an expected text also proves that the element
 * is on the stage.
 */
const textOf = (role: string) => document.querySelector(`[data-confidence-role="${role}"]`)?.textContent;
const present = (key: string) => act(() => presentProjectionKey(key, 'operator'));
/**
 * Setting the default preset to null as well leaves the mapping as the only setting here that
 * picks a preset.
 */
const mapPresets = (presetMapping: Record<string, string>) =>
  useUnifiedStore.getState().settings.updateConfidenceSettings({ presetMapping, defaultPresetId: null });

beforeEach(() => {
  startWithOutputs();
  // The cache is filled before the mapping refers to its ids.
  usePresetStore.setState({
    presetCache: new Map(
      canonicalConfidencePresets.map((preset) => [preset.id, confidencePresetToPresetData(preset)]),
    ),
  });
  mapPresets(Object.fromEntries(canonicalConfidencePresets.map(({ targetType, id }) => [targetType, id])));

  // The order of this service matters, as the tests rely on it: after "point" comes the group
  // "Sermon", and "b" and "v2" are the last slides of their groups.
  openService('Song[a,b] Reading(v1,v2) v3 point Sermon[s] notice', {
    groups: { Song: { kind: 'SONG' } },
    slides: {
      a: { metadata: { sectionLabel: 'Chorus' } },
      v1: { kind: 'verse' },
      v2: { kind: 'verse' },
      v3: { kind: 'verse' },
      notice: { title: 'Soup lunch', content: 'Soup lunch', subtitle: 'Hall, 12:30' },
    },
  });
});

afterEach(() => {
  cleanup();
  // The clock test switches to fake timers, which would otherwise leak into the tests after it.
  vi.useRealTimers();
});

test('a video slide is followed under the name that its file has now', () => {
  const relPath = 'media-library/film/original.mov';
  const { media, live } = useUnifiedStore.getState();
  // The library item already ends in .mp4 while the live slide still names the .mov, so the stage
  // has to look up the present name.
  const item: MediaItem = {
    id: 'film',
    type: 'video',
    name: 'Film',
    ext: 'mp4',
    addedAt: 0,
    relPath: relPath.replace('.mov', '.mp4'),
  };

  useUnifiedStore.setState({ media: { ...media, items: [item] } });
  live.setCurrent({ kind: 'media', presetId: '', relPath });
  render(stage());

  expect(document.querySelector('video')?.getAttribute('src')).toMatch(/original\.mp4$/);
});

test('a photo that is still on its way from the cloud shows as soon as it is here, and stays when it is lost', () => {
  const tell = (status: 'incoming' | 'synced') => {
    const item = { kind: 'media', localId: 'hills', status, isInCloud: true, lastError: null };
    act(() => useCloudSyncStatusStore.setState({ items: new Map([['media:hills', item]]) }));
  };
  const relPath = 'media-library/hills/original.jpg';
  useUnifiedStore.getState().live.setCurrent({ kind: 'media', presetId: '', relPath });
  const photo = () => document.querySelector('img');

  tell('incoming');
  render(stage());
  expect(photo()).toBeNull();
  tell('synced');
  const shown = photo();
  // Going back to incoming must not take the photo away. Comparing with toBe checks for the very
  // same element, so a photo that was removed and mounted anew would fail too.
  tell('incoming');
  expect(shown).not.toBeNull();
  expect(photo()).toBe(shown);
});

test.each([
  [
    'child:Song:a',
    {
      'current-content': 'a',
      'next-content': 'b',
      'song-section': 'Chorus',
      'song-progress': 'Slide 1 of 2',
    },
  ],
  ['child:Song:b', { 'next-content': '', 'song-section': '' }],
  ['child:Reading:v1', { 'current-content': 'v1', 'next-content': 'v2' }],
  ['child:Reading:v2', { 'next-content': '' }],
  [
    'slide:point',
    { 'current-content': 'point', 'next-content': 'Sermon', 'presenter-notes': 'No presenter notes' },
  ],
  ['slide:notice', { 'current-title': 'Soup lunch', 'current-content': 'Hall, 12:30' }],
])('shows now and next for %s', async (key, texts) => {
  render(stage());
  await present(key);

  // Only the roles named in the row are read back, so a row can leave out what does not matter to
  // it.
  expect(Object.fromEntries(Object.keys(texts).map((role) => [role, textOf(role)]))).toEqual(texts);
});

test('shows as next what "next" shows, also while AutoPilot has gone back or another item is cued', async () => {
  render(stage());
  await present('slide:point');
  // With keepsPosition the notice is shown while the place in the service stays at "point", so
  // "Sermon" is still next.
  await act(() => presentProjectionKey('slide:notice', 'verse-detection', { keepsPosition: true }));
  expect([textOf('current-title'), textOf('next-content')]).toEqual(['Soup lunch', 'Sermon']);

  act(() => useUnifiedStore.getState().navigation.cueItem('Reading'));
  expect(textOf('next-content')).toBe('Reading');
});

test('follows its song when that is renamed and grows while it is live', async () => {
  render(stage());
  await present('child:Song:b');

  const { timeline } = useUnifiedStore.getState();
  // Moving "point" to index 0 makes the order point, a, b. The live slide "b" thus goes from
  // second of two to third of three.
  act(() => {
    timeline.renameGroup('Song', 'Amazing Grace');
    timeline.moveSlideIntoGroup('point', 'Song', 0);
  });
  expect([textOf('current-title'), textOf('song-progress')]).toEqual(['Amazing Grace', 'Slide 3 of 3']);
});

test('keeps its slide while the next one waits for the barrier', async () => {
  await present('child:Song:a');
  // The first render takes in slide "a"; the rerender then stops following, so presenting "b" must
  // leave both texts as they were.
  render(stage()).rerender(stage(false));

  await present('child:Song:b');
  expect([textOf('current-content'), textOf('next-content')]).toEqual(['a', 'b']);
});

test('falls back to a plain screen when its preset is missing', async () => {
  mapPresets({ song: 'missing' });
  await present('child:Song:a');

  const { getByText } = render(stage());
  // The preset may still count as loading at first, when nothing is drawn, so the test waits for
  // the plain screen.
  await vi.waitFor(() => getByText('SONG'));
});

test('the clock turns on the minute', async () => {
  // The fake clock has to run before the stage mounts, so that the clock's own timers are fake as
  // well. From 10:00:30, 29,999 ms lead to 10:00:59.999, and one more to 10:01.
  vi.useFakeTimers({ now: new Date(2026, 0, 4, 10, 0, 30) });
  render(stage());
  mapPresets({ blank: 'default-confidence-blank' });

  await act(() => vi.advanceTimersByTimeAsync(29_999));
  expect(textOf('clock')).toContain('10:00');
  await act(() => vi.advanceTimersByTimeAsync(1));
  expect(textOf('clock')).toContain('10:01');
});
