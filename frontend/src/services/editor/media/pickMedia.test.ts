/*
 * Checks that a picked item lands where it was meant to when other things happen during the wait
 * for its size or poster. Measuring and poster extraction are mocked, the first with a fixed size
 * and the second with a promise that a test settles by hand. The cases cover a switch of layout, a
 * slow pick overtaken by a later one, and a new picture with its undo.
 */
import { expect, it, vi } from 'vitest';
import { findNode } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { undo } from '../commands/historyCommands';
import { setActiveLayout } from '../commands/selectionCommands';
import { openDesign, shape } from '../testing/openDesign';
import type { PickedMedia } from './mediaNodes';
import { handleMediaSelected } from './pickMedia';

vi.mock('./naturalSize', () => ({ probeNaturalSize: async () => ({ width: 4000, height: 3000 }) }));
// Vitest hoists this above the declaration of poster. That works because poster is read only when
// the mocked function is called.
vi.mock('@/services/video/posters/extractVideoPoster', () => ({ extractVideoPoster: () => poster.promise }));

const poster = Promise.withResolvers<string>();

async function pickAndMoveOn(): Promise<void> {
  const picking = handleMediaSelected({ type: 'photo', relPath: 'photos/new.jpg' });
  // Not awaited until after this line, so the layout changes while the pick is still under way.
  setActiveLayout('lyrics-livestream');
  await picking;
}

it('replaces a picture although another layout was opened while it was measured', async () => {
  await openDesign(shape('photo', { type: 'image', src: 'old.jpg' }));
  useEditorStore.setState({ mediaPicker: { type: 'image', targetNodeId: 'photo' } });
  await pickAndMoveOn();

  // The layout is named because the active one is now another.
  expect(findNode('photo', 'lyrics')?.src).toContain('new.jpg');
});

it('keeps the picture that was chosen after a video whose poster took long', async () => {
  await openDesign(shape('photo', { type: 'image', src: 'old.jpg' }));
  const choose = (item: PickedMedia) => {
    useEditorStore.setState({ mediaPicker: { type: 'all', targetNodeId: 'photo' } });
    return handleMediaSelected(item);
  };
  // Left waiting for its poster while the photo is chosen for the same node.
  const slow = choose({ type: 'video', relPath: 'videos/slow.mp4' });
  await choose({ type: 'photo', relPath: 'photos/new.jpg' });
  // Resolved only after the photo is in place, so the video finishes last and would overwrite the
  // photo if the order of finishing decided.
  poster.resolve('');
  await slow;

  expect(findNode('photo')).toMatchObject({ type: 'image', src: expect.stringContaining('new.jpg') });
});

it('adds a picture, fitted and centred, to the layout that it was chosen on, and takes nobody there', async () => {
  await openDesign(shape('box'));
  await pickAndMoveOn();

  // Index 1, since the box comes first. The 4:3 picture is limited by height to 0.8, is then 0.6
  // wide, and centring leaves (1 − 0.6) / 2 = 0.2 on the left.
  expect(useEditorStore.getState().layouts.lyrics?.mainNodes[1]).toMatchObject({
    x: expect.closeTo(0.2),
    width: expect.closeTo(0.6),
    height: expect.closeTo(0.8),
  });
  expect(useEditorStore.getState()).toMatchObject({ activeLayout: 'lyrics-livestream', selectedIds: [] });

  // One undo takes the picture away, leaves the box, and returns to the layout where the change
  // was made.
  undo();
  expect(useEditorStore.getState().activeLayout).toBe('lyrics');
  expect(findNode('box', 'lyrics')).toBeDefined();
  expect(useEditorStore.getState().layouts.lyrics?.mainNodes).toHaveLength(1);
});
