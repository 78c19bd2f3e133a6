/*
 * Checks that the export button appears only with a handler and calls it once per click.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { EditorHeader } from './EditorHeader';

it('offers an export only to a host that takes it', () => {
  const [handlers, onExport] = [{ onBack: vi.fn(), onSaveAndClose: vi.fn() }, vi.fn()];
  const { rerender } = render(<EditorHeader {...handlers} />);
  expect(screen.queryByText('Export Preset…')).toBeNull();

  // The same header is rendered again, so the button must follow a handler that arrives later.
  rerender(<EditorHeader {...handlers} onExport={onExport} />);
  fireEvent.click(screen.getByText('Export Preset…'));
  expect(onExport).toHaveBeenCalledOnce();
});
