/*
 * Checks two preset actions against a stubbed library and a small service: opening the editor by a
 * shared id, and the notice that follows a change of the default design.
 */
import { presetOf } from '@shared/presets/testing/presetOf';
import { expect, it } from 'vitest';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetStore } from '@/stores/presets/presetStore';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { openService, shownToast } from '@/stores/timeline/testing/service';
import { chooseDefaultPreset, editPreset } from './presetActions';

it('edits the design that a slide names by the id of another computer, so that it can be saved', async () => {
  await stubPresetLibrary(presetOf([], { id: 'ours' }));
  const { catalog } = usePresetStore.getState();
  usePresetStore.setState({ catalog: catalog.map((entry) => ({ ...entry, sharedId: 'theirs' })) });

  editPreset('theirs');
  expect(usePresetManagerModal.getState().editing).toEqual({ presetId: 'ours' });
});

it('says that a new default changes nothing in the service, unless the service follows it', () => {
  usePresetStore.setState({
    catalog: ['plain', 'advent'].map((id) => ({ id, name: id, type: 'song' })),
    songDefaultPresetId: 'plain',
  });
  const noticeOf = (id: string, presetId: string) => {
    openService('song', { slides: { song: { kind: 'songLyrics', presetId } } });
    chooseDefaultPreset('song', id);
    expect(usePresetStore.getState().songDefaultPresetId).toBe(id);
    return shownToast()?.message;
  };

  // The calls build on each other, since the default carries over. First it goes from plain to
  // advent while the song names plain, so the song keeps the old look. Then advent is the old
  // default and no song uses it. Last, the song names a design outside the catalogue, which does
  // not count as keeping plain.
  expect(noticeOf('advent', 'plain')).toContain('keeps its design');
  expect(noticeOf('plain', 'plain')).toBeUndefined();
  expect(noticeOf('advent', 'deleted')).toBeUndefined();
});
