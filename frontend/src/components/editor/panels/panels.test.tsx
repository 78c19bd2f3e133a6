/*
 * Checks three editor panels from the user's side: the media picker, the custom colour chooser and
 * the choice of target for stage designs. The stores supply the starting state, events act on the
 * rendered component, and the outcome is read from the screen or from the editor store.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, it, vi } from 'vitest';
import { currentNodes } from '@/stores/editor/editorSelectors';
import { closedEditorState, useEditorStore } from '@/stores/editor/editorStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { ColorBackgrounds } from './assets/ColorBackgrounds';
import { ConfidencePresetBar } from './ConfidencePresetBar';
import { MediaPickerDialog } from './media/MediaPickerDialog';

// The store outlives a single test, so without this reset an open picker or a changed category
// would leak into the next one.
beforeEach(() => useEditorStore.setState(closedEditorState()));

it('lets the kind of media be chosen only when any kind will do', async () => {
  // Two photos and one video give a different count for each filter: 3 for all, 1 for video and 2
  // for photo.
  const items = (['photo', 'photo', 'video'] as const).map(
    (type, index): MediaItem => ({
      id: `${index}`,
      type,
      name: type,
      relPath: `${index}`,
      ext: '',
      addedAt: index,
    }),
  );
  useUnifiedStore.setState(({ media }) => ({ media: { ...media, items } }));
  useEditorStore.setState({ mediaPicker: { type: 'all' } });
  render(<MediaPickerDialog />);

  screen.getByText('3 items');
  await userEvent.click(screen.getByRole('button', { name: 'Videos' }));
  screen.getByText('1 item');

  // The filter was left on Videos, so a count of 2 shows that the new request started the picker
  // afresh at photo. The store is changed directly here, so the test waits for the redraw.
  useEditorStore.setState({ mediaPicker: { type: 'image' } });
  await vi.waitFor(() => screen.getByText('2 items'));
  expect(screen.queryByRole('button', { name: 'Videos' })).toBeNull();
});

it('adds one background for a custom colour, and none for those passed on the way to it', () => {
  render(<ColorBackgrounds />);
  const chooser = screen.getByLabelText('Custom color');

  // The input event plays a colour passed on the way and the change event the final one, so
  // #336699 alone may become a background.
  fireEvent.input(chooser, { target: { value: '#101010' } });
  fireEvent.change(chooser, { target: { value: '#336699' } });
  fireEvent.blur(chooser);

  expect(currentNodes()).toMatchObject([{ fill: '#336699', width: 1, height: 1 }]);
});

it("opens a stage design's targets with an arrow key, and chooses with the next", async () => {
  useEditorStore.setState({ category: 'confidence' });
  render(<ConfidencePresetBar />);

  await userEvent.keyboard('{Tab}{ArrowUp}');
  expect(useEditorStore.getState().confidenceTargetType).toBe('verse');

  // The target is verse once the first ArrowUp has opened the list; two more presses must reach
  // media.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  expect(useEditorStore.getState().confidenceTargetType).toBe('media');
});
