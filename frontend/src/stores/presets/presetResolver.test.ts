/*
 * Checks how a slide gets its preset: through the layout for its output, by a shared id, after an
 * edit, and when the document cannot be loaded. Most of the tests run the real preset store
 * against the stubbed bridge, whose files they change to steer the outcome. The last one needs no
 * library, as it only rebuilds a payload.
 */
import { presetOf, shownTexts, textNode } from '@shared/presets/testing/presetOf';
import type { SlideV3 } from '@shared/timeline/slide';
import { expect, it } from 'vitest';
import { presetIdToStore } from './effectivePreset';
import { PresetResolver } from './presetResolver';
import { usePresetStore } from './presetStore';
import { buildSlidePayload } from './slidePayload';
import { stubPresetLibrary } from './testing/stubPresetLibrary';

/**
 * The node ids differ, so a result tells which of the two layouts was used.
 */
const layouts = {
  passage: { mainNodes: [textNode('passage-text', { id: 'main' })] },
  'passage-livestream': { mainNodes: [textNode('passage-text', { id: 'twin' })] },
};
const sermon = presetOf([], { id: 'sermon', category: 'slide', layouts });
const verse: SlideV3 = { id: 's1', kind: 'verse', layout: 'verse', presetId: 'sermon' };

it('shows a verse through the passage layout, and the stream through its twin', async () => {
  await stubPresetLibrary(sermon);

  expect((await PresetResolver.resolve(verse)).nodes).toMatchObject([{ id: 'main' }]);
  expect((await PresetResolver.resolve(verse, 'STREAM')).nodes).toMatchObject([{ id: 'twin' }]);
});

it('finds a design by the id that another computer gave it, and names it so for that computer', async () => {
  await stubPresetLibrary(sermon);
  const { catalog } = usePresetStore.getState();
  // Gives the entry a shared id besides its own. A slide naming 'theirs' must resolve to the local
  // 'sermon', and the way back must give 'theirs' for the shared id, the local id and no id alike.
  usePresetStore.setState({ catalog: catalog.map((entry) => ({ ...entry, sharedId: 'theirs' })) });

  expect((await PresetResolver.resolve({ ...verse, presetId: 'theirs' })).id).toBe('sermon');
  expect(['theirs', 'sermon', undefined].map((id) => presetIdToStore('slide', id))).toEqual(
    Array(3).fill('theirs'),
  );
});

it('follows an edit of a preset that it has resolved before', async () => {
  await stubPresetLibrary(sermon);
  // This first call matters: without it the later resolve would have no earlier result to be
  // stale.
  await PresetResolver.resolve(verse);

  await usePresetStore
    .getState()
    .updatePreset('sermon', { layouts: { passage: { mainNodes: [textNode('verse')] } } });
  expect(shownTexts((await PresetResolver.resolve(verse)).nodes)).toHaveProperty('verse');
});

it('falls back to the built-in preset without asking again, until the next refresh', async () => {
  const { files, bridge } = await stubPresetLibrary(sermon);
  // The catalogue still lists the preset, but loading it is now refused. The second slide shares
  // the preset, so the count of one shows that the failure is remembered per preset and not per
  // slide.
  files.clear();

  expect((await PresetResolver.resolve(verse)).id).toBe('builtin-scripture');
  await PresetResolver.resolve({ ...verse, id: 's2' });
  expect(bridge.load).toHaveBeenCalledTimes(1);

  files.set('sermon', sermon);
  await usePresetStore.getState().refresh({ preloadCount: 0 });
  expect((await PresetResolver.resolve(verse)).id).toBe('sermon');
});

it('rebuilds a lyric slide with all of its lines', () => {
  const slide: SlideV3 = { id: 's', kind: 'songLyrics', presetId: 'p', content: 'one\ntwo' };

  expect(buildSlidePayload(slide, 'lyrics')?.fields).toContainEqual({
    role: 'song-lyrics',
    text: 'one\ntwo',
  });
});
