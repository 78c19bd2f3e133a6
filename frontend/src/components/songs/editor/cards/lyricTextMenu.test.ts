/*
 * Checks that Cut removes the selected text, from the box and from the store, only if the
 * clipboard took it.
 */
import { expect, it, vi } from 'vitest';
import { seedLyricEditor, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { lyricTextMenuOf } from './lyricTextMenu';

it.each([
  { clipboard: 'takes it', write: () => Promise.resolve(), left: 'grace' },
  { clipboard: 'refuses', write: () => Promise.reject(new Error('Denied')), left: 'Amazing grace' },
])('Cut leaves "$left" when the clipboard $clipboard', async ({ write, left }) => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(write);
  const box = document.createElement('textarea');
  box.value = 'Amazing grace';
  box.setSelectionRange(0, 'Amazing '.length);
  seedLyricEditor(null);

  const [cut] = lyricTextMenuOf(box, useLyricEditorStore.getState().document.starter.uid);
  // Awaited, so that the clipboard promise has settled before the box and the store are read.
  if (cut && 'onSelect' in cut) await cut.onSelect?.();

  expect(writeText).toHaveBeenLastCalledWith('Amazing ');
  expect(box.value).toBe(left);
  // After a refused write nothing was typed, so `typing` may be unset and the full text stands in.
  expect(useLyricEditorStore.getState().typing?.text ?? 'Amazing grace').toBe(left);
});
