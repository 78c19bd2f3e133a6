import { webHandoffSchema } from '@cloud/signIn';
import { errorName } from '@shared/utils/errorName';
import { notifyError } from '@/stores/notifications/notify';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { callWebApi, WebApiError, webPage } from './webApi';

/** The operator is waiting for a browser to open. */
const HANDOFF_LIMIT_MS = 2500;

const logger = createRendererLogger('WebHandoff');

/** A one-time code that signs the browser in, or null when the browser has to ask for a sign-in itself. */
async function getHandoffCode(next: string): Promise<string | null> {
  if (!useOnlineStatusStore.getState().isOnline) return null;

  try {
    const answer = await callWebApi('/api/auth/web-handoff', { body: { next }, limitMs: HANDOFF_LIMIT_MS });
    return webHandoffSchema.parse(answer).code;
  } catch (error) {
    if (error instanceof WebApiError && error.status === 422)
      logger.error('Web handoff mint rejected the route — allowlists have drifted', error, { next });
    else logger.warn('Opening the web page without a sign-in', errorName(error));
    return null;
  }
}

/** Opens a page of the web site in the operator's browser, signed in as they are here if that can be had. */
export async function openSignedInWebPage(route: string): Promise<void> {
  const code = await getHandoffCode(route);
  if (code) emitTelemetry({ kind: 'web_handoff', v: 1, props: { outcome: 'authenticated' } });

  const address = webPage(code ? `/handoff#c=${encodeURIComponent(code)}` : route);
  const opened = await window.appAPI.shell.openExternal(address).catch(() => null);
  if (!opened?.success) notifyError("Couldn't open your browser.");
}
