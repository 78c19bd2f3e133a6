/*
 * Renders a failing dialog inside the real boundaries and notification host, to check that the
 * failure stays local and that the notice's button recovers it.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, onTestFinished, test, vi } from 'vitest';
import { NotificationHost } from '@/components/notifications/NotificationHost';
import { OverlayBoundary, RootErrorBoundary } from './ErrorBoundaries';

test('a dialog that fails leaves the screens drawing, and comes back on "Try again"', async () => {
  // React logs errors that a boundary catches, which would clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Read on each render of the dialog, so changing it decides how the next attempt ends.
  let isBroken = true;

  function Dialog() {
    if (isBroken) throw new Error('broken');
    return <p>The dialog</p>;
  }

  const { unmount } = render(
    <RootErrorBoundary>
      <p>The screens</p>
      <OverlayBoundary name="Dialog">
        <Dialog />
      </OverlayBoundary>
      <NotificationHost />
    </RootErrorBoundary>,
  );
  // The notice's exit would outlast the test.
  onTestFinished(unmount);
  expect(screen.queryByText('The screens')).not.toBeNull();

  // Has to come before the click, since the retry renders the dialog again straight away.
  isBroken = false;
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(screen.queryByText('The dialog')).not.toBeNull();
});
