import { ROLE_FORBIDDEN_CODE } from '@cloud/sync/limits';
import { errorFields } from '@shared/utils/errorName';
import { getAppVersion } from '@/services/updates/appVersion';
import { notifyError } from '@/stores/notifications/notify';
import type { RecordingChoice } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { RECORDING_CONSENT_PROMPT_VERSION, RECORDING_ROLE_TEXT } from '@/utils/guides/consentTexts';
import { createRendererLogger } from '@/utils/logger';
import { callWebApi, WebApiError } from './webApi';

const LIMIT_MS = 8000;

const logger = createRendererLogger('TeamRecording');

function isRoleRefusal(error: unknown): boolean {
  if (!(error instanceof WebApiError) || error.status !== 403) return false;
  try {
    return JSON.parse(error.body)?.detail?.code === ROLE_FORBIDDEN_CODE;
  } catch {
    return false;
  }
}

/**
 * Decides for the whole church whether the sound of its services may be kept, and answers whether that was saved. If
 * not, the operator is told why, with `advice` for whatever is not a matter of their role.
 */
export async function saveTeamRecording(
  teamId: string,
  choice: RecordingChoice,
  advice: string,
): Promise<boolean> {
  try {
    await callWebApi(`/api/teams/${encodeURIComponent(teamId)}/recording`, {
      method: 'PATCH',
      body: { keep: choice === 'keep' },
      limitMs: LIMIT_MS,
    });
  } catch (error) {
    logger.warn('Failed to save the recording setting', errorFields(error));
    notifyError("Couldn't save that setting", isRoleRefusal(error) ? RECORDING_ROLE_TEXT : advice);
    return false;
  }

  useUnifiedStore
    .getState()
    .settings.recordRecordingConsentChoice(teamId, choice, RECORDING_CONSENT_PROMPT_VERSION);
  return true;
}

/** Has the church's account keep the answer. Nobody waits for it. */
export async function logRecordingConsentChoice(teamId: string, choice: RecordingChoice): Promise<void> {
  const answer = {
    choice,
    promptVersion: RECORDING_CONSENT_PROMPT_VERSION,
    appVersion: await getAppVersion(),
    platform: 'desktop',
  };

  callWebApi(`/api/teams/${encodeURIComponent(teamId)}/consents/recording`, {
    body: answer,
    limitMs: LIMIT_MS,
  }).catch((error) => logger.warn('Recording consent log write failed', errorFields(error)));
}
