/*
 * Drives a lazily loaded editor through a failed load, a close and a second opening, to check that
 * the failure is reported once and is not permanent.
 */
import { render, screen, waitFor } from '@testing-library/react';
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { loadOnDemand } from '@/components/ui';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { LazyEditorBoundary } from './LazyEditorBoundary';

test('an editor that fails to load is closed with a warning, and the next opening loads it anew', async () => {
  const onClose = vi.fn();
  const load = vi.fn(async () => () => <p>the editor</p>);
  // Only the first call fails; later ones resolve to the component.
  load.mockRejectedValueOnce(new Error('chunk missing'));
  const Editor = loadOnDemand(load);

  const page = (open: boolean) => (
    <LazyEditorBoundary {...{ open, onClose }}>
      <Suspense>{open && <Editor />}</Suspense>
    </LazyEditorBoundary>
  );

  // The empty handler keeps React from reporting the caught error in the test output.
  const { rerender } = render(page(true), { onCaughtError() {} });
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(useNotificationStore.getState().toasts).toMatchObject([
    { id: 'lazy-editor-load-failed', critical: true },
  ]);
  // The failure alone must not cause another load while the editor is still open.
  expect(load).toHaveBeenCalledOnce();

  // Closing leaves the boundary's attempt at 0 and opening raises it to 1, which resets the
  // boundary and lets the editor load again.
  rerender(page(false));
  rerender(page(true));
  await screen.findByText('the editor');
});
