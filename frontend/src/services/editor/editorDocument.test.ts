/*
 * Tests opening, saving and closing a preset against a stubbed library, through the same commands
 * the editor uses. Most cases open a design, edit it, save, and then compare the answer of the
 * save with the stored file and the unsaved mark. Promises resolved by hand hold a load or a write
 * open, so that a second action can fall in the middle of it. The last table judges song designs
 * by the save rules alone, without a store.
 */
import type { PresetLayoutSet } from '@shared/presets/document';
import { presetOf, textNode } from '@shared/presets/testing/presetOf';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { captureAndPersistThumbnail } from '@/services/thumbnails/presetPictures';
import { currentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { notify } from '@/stores/notifications/notify';
import { REFUSED, stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { designOf, normalizeCanvasBackground } from '@/utils/editor/document/design';
import { saveRefusalOf } from '@/utils/editor/document/saveRules';
import { undo } from './commands/historyCommands';
import { deleteNodes, updateNode } from './commands/nodeCommands';
import { setActiveLayout } from './commands/selectionCommands';
import { closeDocument, hasUnsavedChanges, openDraft, openPreset } from './editorDocument';
import { saveDocument } from './saveDocument';
import { openDesign, shape } from './testing/openDesign';

// Replaces the module's functions with mocks, so pictures are counted and not taken.
vi.mock('@/services/thumbnails/presetPictures');

// Questions are answered with yes unless a test says otherwise. The void matters: Vitest runs a
// function returned from beforeEach as a clean-up, and a spy is a function.
beforeEach(() => void vi.spyOn(notify, 'confirm').mockResolvedValue(true));

describe('opening', () => {
  it('drops a video whose address died, from every layout, and can then save', async () => {
    const { files } = await openDesign(
      shape('dead', { type: 'video', videoSrc: 'blob:gone' }),
      shape('kept'),
    );

    // The count is set while opening, before anything is saved.
    expect(useEditorStore.getState().invalidVideoCount).toBeGreaterThan(0);
    expect(await saveDocument()).toBe(true);
    expect(JSON.stringify(files.get('preset'))).not.toContain('blob:');
    expect(currentNodes().map(({ id }) => id)).toEqual(['kept']);
  });

  it('shows the preset asked for last, whichever answers last', async () => {
    const { bridge, files } = await stubPresetLibrary(
      presetOf([], { id: 'slow' }),
      presetOf([], { id: 'quick' }),
    );
    const slow = Promise.withResolvers<void>();
    // Holds back just the first load, which is the one for "slow". The load of "quick" gets the
    // stub's usual answer.
    bridge.load.mockImplementationOnce((id) =>
      slow.promise.then(() => ({ ok: true, success: true, preset: files.get(id) })),
    );

    const first = openPreset('slow');
    await openPreset('quick');
    // The older answer arrives when "quick" is already shown, and has to be dropped.
    slow.resolve();
    await first;

    expect(useEditorStore.getState().presetId).toBe('quick');
  });

  // Hex digits are lowered and a colour name becomes its hex value. What is no plain colour reads
  // as transparent, and so does the grey #808080.
  it.each([
    ['1A2B3C', '#1a2b3c'],
    ['White', '#FFFFFF'],
    ['#808080', 'transparent'],
    ['url(x)', 'transparent'],
  ])('reads the background %s as %s', (stored, read) => expect(normalizeCanvasBackground(stored)).toBe(read));
});

describe('saving', () => {
  it('keeps an edit made during a save unsaved, and writes it with the next', async () => {
    const { bridge, files } = await openDesign(shape('box'));
    const writing = Promise.withResolvers<void>();
    bridge.update.mockImplementationOnce((id) =>
      writing.promise.then(() => ({ ok: true, success: true, id })),
    );

    const first = saveDocument();
    // The edit has to come after the first write has set out with its document. Made earlier, it
    // would simply be part of that write.
    await vi.waitFor(() => expect(bridge.update).toHaveBeenCalled());
    updateNode('box', { fill: '#FF0000' });
    // Asked for while the first write is still open, so it has to wait its turn and then take the
    // red fill along.
    const second = saveDocument();
    writing.resolve();

    await first;
    // The first save succeeded, yet it wrote the box without the red fill, so the design still
    // counts as unsaved.
    expect(hasUnsavedChanges()).toBe(true);
    await second;
    expect(hasUnsavedChanges()).toBe(false);
    expect(files.get('preset')?.nodes[0]?.fill).toBe('#FF0000');
  });

  it('asks before a song design loses its words, and only once', async () => {
    const { files } = await openDesign(textNode('song-lyrics'));
    deleteNodes(['song-lyrics']);
    vi.mocked(notify.confirm).mockResolvedValueOnce(false);

    // The answer no stops the save, and the file keeps its one node. The next save is answered
    // with yes and writes, and the one after it asks nothing, which makes two questions for three
    // saves.
    expect(await saveDocument()).toBe(false);
    expect(files.get('preset')?.nodes).toHaveLength(1);
    expect([await saveDocument(), await saveDocument()]).toEqual([true, true]);
    expect(notify.confirm).toHaveBeenCalledTimes(2);
  });

  it('stays unsaved when the write fails, until the edit is undone', async () => {
    const { bridge } = await openDesign(shape('box'));
    bridge.update.mockResolvedValueOnce(REFUSED);
    updateNode('box', { x: 0.5 });

    expect(await saveDocument()).toBe(false);
    expect(hasUnsavedChanges()).toBe(true);
    // Undo brings back the design as it was last saved, so nothing is left to save although no
    // write succeeded.
    undo();
    expect(hasUnsavedChanges()).toBe(false);
  });

  it('writes a design that breaks the rules only silently, and takes its picture on closing', async () => {
    // Two nodes with the same role break the rules for a song design. The second gets an id of its
    // own, so the test can tell which one is selected.
    const { bridge } = await openDesign(textNode('song-lyrics'), textNode('song-lyrics', { id: 'twice' }));
    const capture = vi.mocked(captureAndPersistThumbnail).mockClear();

    // Moves away from the faulty layout, to show that a refused save leads back to it and selects
    // the second node.
    setActiveLayout('song-title');
    expect(await saveDocument()).toBe(false);
    expect(useEditorStore.getState()).toMatchObject({ activeLayout: 'lyrics', selectedIds: ['twice'] });

    bridge.update.mockResolvedValueOnce(REFUSED);
    // A failed silent save rejects, where a failed ordinary one resolves to false.
    await expect(saveDocument({ silent: true })).rejects.toThrow();
    // The same design that was refused above is written when the save is silent. Its picture is
    // still owed, and closing the document takes it.
    expect(await saveDocument({ silent: true })).toBe(true);
    expect(capture).not.toHaveBeenCalled();

    closeDocument();
    await vi.waitFor(() => expect(capture).toHaveBeenCalledOnce());
  });

  it.each(['song', 'scripture', 'slide', 'confidence'] as const)(
    'stores a new %s preset once, with its first save',
    async (category) => {
      const { bridge } = await stubPresetLibrary();
      // Taken before the spy is put in place, so the mock can hand the document on to it with an
      // id added.
      const store = bridge.save;
      const save = vi
        .spyOn(bridge, 'save')
        .mockImplementation((document) => store({ ...document, id: 'new' }));
      openDraft(category, []);
      expect(save).not.toHaveBeenCalled();

      // Both saves start before the draft has an id, and still the library must gain one preset,
      // not two.
      expect(await Promise.all([saveDocument(), saveDocument()])).toEqual([true, true]);
      expect(save).toHaveBeenCalledOnce();
    },
  );

  const [words, credit, free] = [textNode('song-lyrics'), textNode('song-copyright'), textNode('plain-text')];

  // Each row gives a name, the layouts, and a pattern for the reason of the refusal. The word
  // "allowed" stands for no refusal.
  it.each<[string, PresetLayoutSet, RegExp]>([
    [
      'a credit only where no slide shows it',
      { lyrics: { mainNodes: [words, credit] } },
      /CCLI credit shows\.$/,
    ],
    [
      'no credit online',
      {
        lyrics: { mainNodes: [words] },
        'song-title': { mainNodes: [credit] },
        'lyrics-livestream': { mainNodes: [words] },
      },
      /need their own\.$/,
    ],
    [
      'a role three times',
      { lyrics: { mainNodes: [words, words, words] }, 'song-title': { mainNodes: [credit] } },
      /duplicate roles: song-lyrics\. /,
    ],
    [
      'the credit on the title',
      { lyrics: { mainNodes: [words] }, 'song-title': { mainNodes: [credit] } },
      /^allowed$/,
    ],
    ['only free text', { lyrics: { mainNodes: [free, free] } }, /^allowed$/],
  ])('judges a song design with %s', (_, layouts, verdict) => {
    // The category is fixed to song, so the rows differ in their layouts alone.
    const refusal = saveRefusalOf(designOf(presetOf([], { category: 'song', layouts })));

    expect(refusal?.reason ?? 'allowed').toMatch(verdict);
  });
});
