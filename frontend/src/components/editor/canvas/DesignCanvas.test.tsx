/*
 * Checks that words typed into a text node are saved to the layout they were typed in, even though
 * another layout has become active.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { setActiveLayout } from '@/services/editor/commands/selectionCommands';
import { openDesign, shape } from '@/services/editor/testing/openDesign';
import { startTextEdit } from '@/services/editor/textEditing';
import { findNode } from '@/stores/editor/editorSelectors';
import { DesignCanvas } from './DesignCanvas';

it('keeps the words that are being typed when another layout opens', async () => {
  await openDesign(shape('text', { type: 'text' }));
  render(<DesignCanvas />);
  act(() => startTextEdit('text'));
  // Changes only the DOM, so the words reach the store only if ending the edit commits them.
  screen.getByRole('textbox').textContent = 'Welcome';
  act(() => setActiveLayout('song-title'));

  expect(findNode('text', 'lyrics')?.text).toBe('Welcome');
});
