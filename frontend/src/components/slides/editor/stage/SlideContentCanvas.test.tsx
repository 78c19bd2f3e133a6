/*
 * Checks the canvas through what a user meets: which boxes can be entered, what is reported, and
 * how the keyboard moves between texts.
 */
import type { PresetNode } from '@shared/presets/node';
import type { TextRole } from '@shared/presets/roles/textRole';
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { SlideContentCanvas } from './SlideContentCanvas';

// A fixed container size gives the canvas a known scale without a real layout.
vi.mock('@/hooks/workspace/useElementSize', () => ({ useElementSize: () => ({ width: 960, height: 540 }) }));

/**
 * Position and size are fractions of the canvas: full width and 30% of the height.
 */
function emptyBox(id: string, role: TextRole): PresetNode {
  return { id, type: 'text', role, text: '', fontSize: 60, x: 0, y: 0, width: 1, height: 0.3 };
}

it('offers only the unlocked boxes, and reports the fit of all of them once', () => {
  const onFitChange = vi.fn();
  // Builds new arrays and sets on each call, so the rerender passes equal content under new
  // identities and must not cause a second report.
  const canvas = () => (
    <SlideContentCanvas
      nodes={[emptyBox('a', 'slide-title'), emptyBox('b', 'slide-body'), emptyBox('c', 'slide-quote')]}
      readOnlyNodeIds={new Set(['b'])}
      readOnlyRoles={new Set<TextRole>(['slide-quote'])}
      placeholderText={{ 'slide-title': 'Name the event' }}
      onTextEdit={() => {}}
      onFitChange={onFitChange}
    />
  );
  render(canvas()).rerender(canvas());

  // Box b is locked by its id and c by its role, which leaves the title.
  expect(screen.getAllByRole('button')).toEqual([screen.getByRole('button', { name: 'Edit title' })]);
  expect(screen.getByText('Name the event')).toBeDefined();
  expect(onFitChange).toHaveBeenCalledExactlyOnceWith(
    ['a', 'b', 'c'].map((nodeId) => expect.objectContaining({ nodeId, fontSize: 60, shrunk: false })),
  );
});

it('leads with Tab from text to text in the order in which they are read, and with Escape out of one', async () => {
  const onTextEdit = vi.fn();
  // The lower box comes first in the list, so Tab has to go by position to pass this test.
  const nodes = [{ ...emptyBox('below', 'slide-body'), y: 0.5 }, emptyBox('title', 'slide-title')];
  render(<SlideContentCanvas nodes={nodes} onTextEdit={onTextEdit} />);

  screen.getByRole('button', { name: 'Edit title' }).focus();
  // Tab ends the title's edit and opens the body. One call is expected so far, because the second
  // text is still being typed.
  await userEvent.keyboard('{Enter}Grace{Tab}for all');
  expect(onTextEdit).toHaveBeenCalledExactlyOnceWith({ role: 'slide-title', text: 'Grace', nodeId: 'title' });
  expect(screen.getByRole('textbox').textContent).toBe('for all');

  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Edit text' }));
});
