/*
 * Tests the preset store through its public actions, with the bridge stubbed, and then the reading
 * of stored records of several versions. The store tests look at what remains after a failure or
 * an overlap: catalogue order, defaults, cached edits and the number of loads. Each of them begins
 * with stubPresetLibrary, which resets the shared store and lists the given presets.
 */
import { presetOf } from '@shared/presets/testing/presetOf';
import { describe, expect, it } from 'vitest';
import { migratePersistedPresetState } from './persistedState';
import { usePresetStore } from './presetStore';
import { REFUSED, stubPresetLibrary } from './testing/stubPresetLibrary';

/**
 * Call this anew for each check, because a state object taken earlier does not show later changes.
 */
const store = usePresetStore.getState;
const song = (id: string) => presetOf([], { id, name: id, category: 'song' });
const catalogIds = () => store().catalog.map(({ id }) => id);

describe('the preset store', () => {
  it("seeds a default once, and then keeps the operator's choice", async () => {
    await stubPresetLibrary(song('a'), song('b'));
    expect(store().songDefaultPresetId).toBe('a');

    // Setting a default also marks its kind as seeded, which is why the refresh leaves the
    // built-in choice alone although 'a' is still listed.
    store().setSongDefaultPresetId('builtin-song');
    await store().refresh();
    expect(store().songDefaultPresetId).toBe('builtin-song');
  });

  it('keeps the catalogue when listing fails', async () => {
    const { bridge } = await stubPresetLibrary(song('a'));
    bridge.list.mockRejectedValue(new Error('gone'));

    await store().refresh();
    expect(store()).toMatchObject({ error: 'gone', isLoading: false, catalog: [{ id: 'a' }] });
  });

  it('loads a preset that is not cached, once, before saving changes to it', async () => {
    const { files, bridge } = await stubPresetLibrary(song('a'));

    // Both edits start before the document is there. They must share one load, and the second must
    // build on the first, or the saved file would lack the new name or the theme.
    await Promise.all([
      store().updatePreset('a', { name: 'Renamed' }),
      store().updatePreset('a', { themeId: 'warm' }),
    ]);
    expect(bridge.load).toHaveBeenCalledTimes(1);
    expect(files.get('a')).toMatchObject({ name: 'Renamed', themeId: 'warm', category: 'song' });
    expect(store().catalog).toMatchObject([{ name: 'Renamed', modifiedAt: expect.any(Number) }]);

    await expect(store().updatePreset('missing', {})).rejects.toThrow('Preset not found');
    await expect(store().updatePreset('builtin-song', {})).rejects.toThrow('Built-in');
  });

  it('takes back an edit that could not be saved, but not a later one', async () => {
    const { bridge } = await stubPresetLibrary(song('a'));
    // The first refusal meets the single edit below, the second meets the first edit of the pair.
    // The last edit is then saved normally.
    bridge.update.mockResolvedValueOnce(REFUSED).mockResolvedValueOnce(REFUSED);

    await expect(store().updatePreset('a', { name: 'Lost' })).rejects.toThrow('Disk is full');
    expect(store().presetCache.get('a')?.name).toBe('a');

    await Promise.allSettled([
      store().updatePreset('a', { name: 'Lost' }),
      store().updatePreset('a', { name: 'Kept' }),
    ]);
    // Undoing the refused edit must not restore 'a' over the newer name.
    expect(store().presetCache.get('a')?.name).toBe('Kept');
  });

  it('puts back a preset whose deletion failed, in its place and as the default', async () => {
    const { files } = await stubPresetLibrary(song('a'), song('b'), song('c'), song('d'));
    store().setSongDefaultPresetId('b');
    // With its file gone, the stub refuses to delete 'b'. Of the four ids asked for, 'a' is named
    // twice, so the total is 3, and 'a' and 'c' make 2 successes.
    files.delete('b');

    expect(await store().deletePresets(['a', 'b', 'c', 'a'])).toEqual({
      successCount: 2,
      total: 3,
      error: 'Disk is full',
    });
    expect(catalogIds()).toEqual(['b', 'd']);
    expect(store().songDefaultPresetId).toBe('b');
  });

  it('keeps a deleted preset out although a refresh listed it while it was going', async () => {
    const { bridge } = await stubPresetLibrary(song('a'), song('b'));
    // The file of 'a' stays in the stub, so the refresh inside the deletion still lists it.
    bridge.delete.mockImplementationOnce(async () => {
      await store().refresh();
      return { ok: true, success: true };
    });

    await store().deletePreset('a');
    expect(catalogIds()).toEqual(['b']);
  });

  it('duplicates under a new id', async () => {
    await stubPresetLibrary(song('Welcome'));

    await store().duplicatePreset('Welcome');
    expect(store().catalog.map(({ name }) => name)).toEqual(['Welcome', 'Welcome Copy']);
  });
});

describe('the stored record', () => {
  // The string is no valid entry and must be skipped without losing the other two.
  const catalog = [{ id: 's', name: 'S', type: 'song' }, { id: 'v', name: 'V', type: 'verse' }, 'junk'];

  // Each row holds a version, the stored record and the part of the result that matters.
  it.each([
    [0, { catalog, selectedPresetId: 'v' }, { scripturePresetId: 'v' }],
    [0, { catalog, selectedPresetId: 'gone' }, { scripturePresetId: null }],
    [
      2,
      { catalog, defaultPresetId: 's', defaultsSeeded: true },
      {
        songDefaultPresetId: 's',
        slideDefaultPresetId: null,
        defaultsSeeded: { song: true, slide: false, scripture: true },
      },
    ],
    [2, { catalog, defaultsSeeded: true }, { defaultsSeeded: { song: true, slide: true, scripture: true } }],
    [3, { catalog: 7, songDefaultPresetId: 7 }, { catalog: [], songDefaultPresetId: null }],
  ])('of version %i is read (%#)', (version, stored, expected) => {
    expect(migratePersistedPresetState(stored, version)).toMatchObject(expected);
  });
});
