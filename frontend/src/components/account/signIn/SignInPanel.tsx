/*
 * Brings together the browser, the email form and the further ways, and decides which of them is
 * on screen. The browser's phase and error come from a shared session, while a failed email
 * attempt is kept here. Past 'starting', the progress view takes the place of the whole panel. Of
 * the two kinds of error only one is shown, the browser's first.
 */
import { type ReactNode, useState } from 'react';
import { Button, InlineNotice } from '@/components/ui';
import {
  cancelBrowserSignIn,
  retryBrowserSignIn,
  startBrowserSignIn,
  useBrowserSignInSession,
} from '@/services/account/signIn/browserSignInSession';
import { SIGN_IN_MESSAGES, type SignInErrorCode } from '@/services/account/signIn/signInErrors';
import { BrowserSignInProgress, OPENING_BROWSER } from './BrowserSignInProgress';
import { CopySignInLinkButton } from './CopySignInLinkButton';
import { EmailSignInForm } from './EmailSignInForm';
import { MoreSignInWays } from './MoreSignInWays';
import { CreateAccountButton } from './NewAccountPrompt';

interface Failure {
  code: SignInErrorCode;
  retry?(): void;
}

/**
 * For 'not-set-up' the button for a new account replaces whatever the caller passed in, so no
 * retry shows for that code.
 */
function FailureNotice({ code, children }: { code: SignInErrorCode; children?: ReactNode }) {
  return (
    <InlineNotice tone="error" role="alert">
      <p className="text-control text-primary">{SIGN_IN_MESSAGES[code]}</p>
      {code === 'not-set-up' ? <CreateAccountButton variant="text" /> : children}
    </InlineNotice>
  );
}

function TryAgainButton({ onClick }: { onClick(): void }) {
  return (
    <Button size="sm" variant="text" className="-ml-2.5" onClick={onClick}>
      Try again
    </Button>
  );
}

/** Every way to sign in. `onSignedIn` is called once the account has been opened. */
export function SignInPanel({ onSignedIn }: { onSignedIn?(): void }) {
  const { phase, error, authUrl } = useBrowserSignInSession();
  const [emailFailure, setEmailFailure] = useState<Failure | null>(null);
  // While the browser is starting, the panel stays up with its main button loading and the other
  // ways disabled.
  const isStarting = phase === 'starting';

  // An email error is dropped first, so that it doesn't return after the browser attempt. The main
  // button calls this through an arrow function, as its click event would otherwise arrive as
  // `method`.
  function startInBrowser(method?: string): void {
    setEmailFailure(null);
    void startBrowserSignIn({ method, onCompleted: onSignedIn });
  }

  // Built once for both views, so the further ways stay within reach when the browser keeps the
  // operator waiting.
  const moreWays = <MoreSignInWays disabled={isStarting} {...{ onSignedIn, startInBrowser }} />;
  // This return unmounts the email form, so what was typed there is gone when the panel comes
  // back.
  if (phase !== 'idle' && !isStarting) return <BrowserSignInProgress moreWays={moreWays} />;

  return (
    <div className="flex flex-col gap-4">
      {error && (
        <FailureNotice code={error}>
          {error === 'open-failed' && <CopySignInLinkButton authUrl={authUrl} />}
          {error !== 'open-failed' && error !== 'bridge-missing' && (
            <TryAgainButton onClick={retryBrowserSignIn} />
          )}
        </FailureNotice>
      )}
      {!error && emailFailure && (
        <FailureNotice code={emailFailure.code}>
          {emailFailure.retry && <TryAgainButton onClick={emailFailure.retry} />}
        </FailureNotice>
      )}

      <div className="flex flex-col gap-2 text-center">
        <Button
          size="lg"
          fullWidth
          loading={isStarting}
          data-tour="signin.primary"
          onClick={() => startInBrowser()}
        >
          {isStarting ? OPENING_BROWSER : 'Sign in'}
        </Button>
        <p className="text-caption text-tertiary">Opens your web browser. You'll come right back.</p>
      </div>

      <p className="flex items-center gap-3 text-caption text-tertiary before:h-px before:flex-1 before:bg-default after:h-px after:flex-1 after:bg-default">
        or use your email and password
      </p>
      <EmailSignInForm
        disabled={phase !== 'idle'}
        onSignedIn={onSignedIn}
        onError={(code, retry) => setEmailFailure({ code, retry })}
        onClearError={() => {
          setEmailFailure(null);
          // The browser's error and phase live in the session, out of reach of the state here, so
          // an email attempt cancels that session too.
          cancelBrowserSignIn();
        }}
      />
      {moreWays}
    </div>
  );
}
