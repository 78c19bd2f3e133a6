import { render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { LazyEditorBoundary } from './LazyEditorBoundary';

test('an editor that fails is closed with a warning, and the next opening tries again', () => {
  const onClose = vi.fn();
  let broken = true;

  function Editor() {
    if (broken) throw new Error('chunk missing');
    return 'the editor';
  }
  const page = (open: boolean) => (
    <LazyEditorBoundary {...{ open, onClose }}>{open && <Editor />}</LazyEditorBoundary>
  );

  const { container, rerender } = render(page(false), { onCaughtError() {} });
  rerender(page(true));
  expect(onClose).toHaveBeenCalledOnce();
  expect(useNotificationStore.getState().toasts).toMatchObject([
    { id: 'lazy-editor-load-failed', critical: true },
  ]);

  broken = false;
  rerender(page(false));
  rerender(page(true));
  expect(container.textContent).toBe('the editor');
});
