/*
 * Runs the adjust session against a real editor document, with only the saving of the media and
 * the support check mocked. Each test starts with a picture open and an unsaved exposure of 40,
 * then leaves, replaces or fails it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { useAdjustStore } from '@/stores/editor/adjustStore';
import { findNode } from '@/stores/editor/editorSelectors';
import { updateNode } from '../commands/nodeCommands';
import { setActiveLayout } from '../commands/selectionCommands';
import { saveDocument } from '../saveDocument';
import { openDesign, shape } from '../testing/openDesign';
import { openAdjust, requestCloseAdjust, resetAdjust, setAdjustValue } from './adjustSession';
import { saveAdjustedMedia } from './saveAdjustedMedia';

vi.mock('./saveAdjustedMedia');
vi.mock('@/services/adjust/adjustSupport', () => ({ isAdjustSupported: () => true }));

/**
 * Names the layout, so the picture is found even while another layout is active.
 */
const photo = () => findNode('photo', 'lyrics');

beforeEach(async () => {
  // Like a real save, the result points at a copy and records the original source, which a later
  // reset needs.
  vi.mocked(saveAdjustedMedia).mockImplementation(async (_node, src, values) => ({
    src: 'copy.jpg',
    adjust: { src, ...values },
  }));

  await openDesign(shape('photo', { type: 'image', src: 'original.jpg' }));
  openAdjust('photo');
  setAdjustValue('exposure', 40);
});

it('applies the edit when the operator moves on, and restores the original when it is reset', async () => {
  setActiveLayout('song-title');
  // Nobody holds the promise of a save that begins by moving on, so the test has to poll for its
  // effect.
  await vi.waitFor(() => expect(photo()?.src).toBe('copy.jpg'));

  setActiveLayout('lyrics');
  openAdjust('photo');
  resetAdjust();
  await requestCloseAdjust();
  expect(photo()).toMatchObject({ src: 'original.jpg', adjust: undefined });
});

it('drops a save whose picture was replaced meanwhile', async () => {
  const saving = requestCloseAdjust();
  // The save has already begun, so this change ends the session and the copy that arrives later is
  // ignored.
  updateNode('photo', { src: 'other.jpg' });
  await saving;

  expect(photo()?.src).toBe('other.jpg');
});

it('keeps a failed edit open, and does not save the design without it', async () => {
  vi.mocked(saveAdjustedMedia).mockRejectedValue(new Error('Disk is full'));

  expect(await saveDocument()).toBe(false);
  // The values survive the failure, so the operator can try again.
  expect(useAdjustStore.getState().session).toMatchObject({ status: 'error', values: { exposure: 40 } });
});
