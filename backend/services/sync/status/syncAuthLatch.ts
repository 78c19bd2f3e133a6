import { createLogger } from '@backend/utils/logger';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { isRecord } from '@shared/utils/isRecord';
import { watchAnswers } from '../transport/watchAnswers';

const logger = createLogger('syncAuthLatch');

const listeners = new ChangeListeners();

let authRequired = false;

/** Whether the cloud no longer accepts this computer's sign-in. All sync rests until a new token arrives. */
export function isAuthRequired(): boolean {
  return authRequired;
}

export function subscribeAuthRequired(listener: () => void): () => void {
  return listeners.add(listener);
}

/** Calls an engine's `stop` the moment the sign-in turns out to be dead, whichever engine found out. */
export function stopWhenSignedOut(stop: () => void): () => void {
  return listeners.add(() => {
    if (authRequired) stop();
  });
}

/** The HTTP client has already tried a fresh token, so a refusal that comes through the transport is final. */
export function watchForSignedOut<Transport extends object>(transport: Transport): Transport {
  return watchAnswers(transport, (answer) => {
    if (isAuthFailure(answer)) setAuthRequired(true);
  });
}

/** Takes in a token from the page. A cleared one changes nothing: sync then rests where it is. */
export function onAuthTokenChanged(token: string | null, resume: () => void): void {
  if (!token) return;

  // An engine that is started before this declines, and would wait for yet another token.
  setAuthRequired(false);
  resume();
}

function isAuthFailure(answer: unknown): boolean {
  return isRecord(answer) && isRecord(answer.error) && answer.error.kind === 'auth';
}

function setAuthRequired(required: boolean): void {
  if (authRequired === required) return;

  authRequired = required;
  if (required) logger.change('auth-status', 'signed-out', 'warn', 'Cloud sync stopped: signed out');
  else logger.change('auth-status', 'signed-in', 'info', 'Cloud sync signed in again');
  listeners.notify();
}
