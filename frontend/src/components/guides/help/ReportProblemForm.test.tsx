/*
 * Runs the form on the real hook, with the app's bridge stubbed, through two failed sendings and
 * then a good one.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { useProblemReport } from '@/hooks/guides/useProblemReport';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { ReportProblemForm } from './ReportProblemForm';

/**
 * Hooks can run only inside a component, so this one supplies the report that the help popover
 * would otherwise hand down.
 */
function Form() {
  return <ReportProblemForm report={useProblemReport()} />;
}

test('a report that could not be sent says why, and keeps its words', async () => {
  const submitReport = vi.fn();
  vi.stubGlobal('appAPI', { support: { submitReport } });
  render(<Form />);
  await userEvent.click(screen.getByText('Report a problem'));
  // Typed without clicking the text box first, so this also relies on the form taking the focus
  // when it opens. The space at the end is deliberate: the report must arrive trimmed.
  await userEvent.keyboard('It is blue ');

  const failures = [
    [{ ok: false, error: 'not-signed-in' }, 'Please sign in to your church account and try again.'],
    [{ ok: false, error: 'http-500' }, 'Please check your internet connection and try again.'],
  ] as const;
  // The words are typed once, before the loop. The last sending can carry them only if both
  // failures left them in place.
  for (const [answer, advice] of failures) {
    submitReport.mockResolvedValueOnce(answer);
    await userEvent.click(screen.getByText('Send'));
    expect(useNotificationStore.getState().toasts.at(-1)?.description).toBe(advice);
  }

  submitReport.mockResolvedValueOnce({ ok: true });
  await userEvent.click(screen.getByText('Send'));
  expect(submitReport).toHaveBeenLastCalledWith(expect.objectContaining({ description: 'It is blue' }));
  expect(screen.getByRole('status').textContent).toContain('we got it');
});
