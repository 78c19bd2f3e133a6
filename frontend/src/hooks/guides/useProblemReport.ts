/*
 * Carries a problem report through its states: collapsed, form, sending, then success or back to
 * the form. A bridge call that throws is turned into an ordinary failed result, so send has one
 * path for every failure.
 */
import type { SubmitReportResult } from '@shared/bridge/support';
import { errorFields } from '@shared/utils/errorName';
import { useState } from 'react';
import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger, getRecentRendererLogs } from '@/utils/logger';
import { TELEMETRY_SESSION_ID } from '@/utils/telemetry/telemetrySession';

type ReportState = 'collapsed' | 'form' | 'sending' | 'success';

const logger = createRendererLogger('ReportProblem');

async function submit(description: string): Promise<SubmitReportResult> {
  try {
    return await window.appAPI.support.submitReport({
      description,
      sessionId: TELEMETRY_SESSION_ID,
      recentRendererLogs: getRecentRendererLogs(),
    });
  } catch (error) {
    logger.warn('submitReport IPC threw', errorFields(error));
    // A throw counts as a network failure, so the operator is advised to check the connection.
    return { ok: false, error: 'network' };
  }
}

/** The report that the operator is writing. Whoever shows Help holds it, so that closing Help loses no word of it. */
export function useProblemReport() {
  const [state, setState] = useState<ReportState>('collapsed');
  const [text, setText] = useState('');
  const description = text.trim();

  async function send(): Promise<void> {
    // The description is trimmed, so a text of spaces alone is not sent.
    if (!description) return;
    setState('sending');
    const result = await submit(description);

    if (result.ok) {
      // The text is cleared only on success. After a failure the form comes back with the words
      // still in it.
      setText('');
      setState('success');
      return;
    }
    setState('form');
    notifyError("We couldn't send your report", {
      description:
        result.error === 'not-signed-in'
          ? 'Please sign in to your church account and try again.'
          : 'Please check your internet connection and try again.',
      code: 'REPORT_SUBMIT_FAILED',
      source: 'ReportProblemForm',
    });
  }

  return {
    state,
    text,
    canSend: state === 'form' && description !== '',
    setText,
    send,
    // After a success the first toggle folds the panel up, and the next one opens the form again.
    toggle: () => setState(state === 'collapsed' ? 'form' : 'collapsed'),
  };
}
