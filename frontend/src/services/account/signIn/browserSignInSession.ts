import { create } from 'zustand';
import { notifyError } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';
import { type BrowserSignInPhase, signInByBrowser } from './browserSignIn';
import { completeSignIn } from './completeSignIn';
import { reportSignInFailure } from './reportSignInFailure';
import { SIGN_IN_MESSAGES, SignInError, type SignInErrorCode } from './signInErrors';

interface BrowserSignInSession {
  phase: 'idle' | BrowserSignInPhase | 'success';
  /** Why the last one failed. */
  error: SignInErrorCode | null;
  /** The page that was opened in the browser. */
  authUrl: string | null;
}

interface SignInRequest {
  method?: string;
  onCompleted?(): void;
  /** Gets the reason of a failure, which the session then no longer shows. */
  onFailed?(code: SignInErrorCode): void;
}

const IDLE: BrowserSignInSession = { phase: 'idle', error: null, authUrl: null };

export const useBrowserSignInSession = create<BrowserSignInSession>(() => IDLE);

let current: AbortController | null = null;
let lastRequest: SignInRequest = {};

/** Starts a sign-in in the browser, in place of any that is under way. Where it stands is in the session's store. */
export async function startBrowserSignIn(request: SignInRequest = {}): Promise<void> {
  current?.abort();
  const session = new AbortController();
  current = session;
  lastRequest = request;

  const show = (change: Partial<BrowserSignInSession>) => {
    if (current === session) useBrowserSignInSession.setState(change);
  };
  show({ ...IDLE, phase: 'starting' });

  try {
    const user = await signInByBrowser({
      method: request.method,
      signal: session.signal,
      onPhase: (phase) => show({ phase }),
      onAuthUrl: (authUrl) => show({ authUrl }),
    });
    show({ phase: 'success' });
    await completeSignIn(user);
    if (current === session) request.onCompleted?.();
    show(IDLE);
  } catch (error) {
    if (session.signal.aborted) return;

    reportLabelledError('browserSignInSession', error);
    const code = error instanceof SignInError ? error.code : 'signin-failed';
    reportSignInFailure('browser_signin_failed', code, 'browserSignInSession');
    show({ phase: 'idle', error: request.onFailed ? null : code });
    request.onFailed?.(code);
  } finally {
    if (current === session) current = null;
  }
}

/** For a button that has no room for the sign-in's progress: a failure is told in a notice. */
export function signInFromWorkspace(): void {
  void startBrowserSignIn({ onFailed: (code) => notifyError(SIGN_IN_MESSAGES[code]) });
}

/** Has the sign-in screen say why an account that was remembered here no longer opens the program. */
export function explainRefusedAccount(): void {
  useBrowserSignInSession.setState({ ...IDLE, error: 'not-set-up' });
}

/** Goes back to where there was no sign-in, unless the browser has already come back. */
export function cancelBrowserSignIn(): void {
  current?.abort();
  current = null;
  useBrowserSignInSession.setState(IDLE);
}

export function retryBrowserSignIn(): void {
  void startBrowserSignIn(lastRequest);
}
