import { create } from 'zustand';
import { reportLabelledError } from '@/utils/errorReporting';
import { type BrowserSignInPhase, signInByBrowser } from './browserSignIn';
import { completeSignIn } from './completeSignIn';
import { SignInError, type SignInErrorCode } from './signInErrors';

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
    show({ phase: 'idle', error: error instanceof SignInError ? error.code : 'signin-failed' });
  } finally {
    if (current === session) current = null;
  }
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
