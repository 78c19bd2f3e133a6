/*
 * Shows how far a browser sign-in has come, with the phase and the page's address read from the
 * shared session rather than held here. Each phase picks its heading from one table. Cancel is
 * offered in both waiting phases, while reopening the page, copying its link and the caller's
 * `moreWays` wait for 'waiting-long'.
 */
import { ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, Spinner } from '@/components/ui';
import { cancelBrowserSignIn, useBrowserSignInSession } from '@/services/account/signIn/browserSignInSession';
import { CopySignInLinkButton } from './CopySignInLinkButton';

/**
 * Shared with the main button of SignInPanel, so that both use the same words while the browser
 * opens.
 */
export const OPENING_BROWSER = 'Opening your browser…';

/**
 * The keys are the session's phase names, since the component looks its texts up by phase. Even
 * 'idle' has an entry, so the lookup yields an object there too.
 */
const PHASE_TEXTS = {
  idle: { heading: '' },
  starting: { heading: OPENING_BROWSER },
  waiting: {
    heading: 'Finish signing in in your browser.',
    line: "We'll pick it up here as soon as you're done.",
  },
  'waiting-long': {
    heading: 'Still waiting on your browser.',
    line: "If your browser didn't open, you can open the page again or copy the link into it yourself.",
  },
  finishing: { heading: 'Almost done…' },
  success: { heading: 'Signed in. One moment…' },
};

/** Where the sign-in in the browser stands. */
export function BrowserSignInProgress({ moreWays }: { moreWays: ReactNode }) {
  const { phase, authUrl } = useBrowserSignInSession();
  // The wider type lets `line` be read for every phase, though only the two waiting ones have it.
  const { heading, line }: { heading: string; line?: string } = PHASE_TEXTS[phase];
  const isWaiting = phase === 'waiting' || phase === 'waiting-long';

  return (
    <div className="flex flex-col items-center gap-4 py-2 text-center">
      <Spinner size="lg" label="" />
      <div role="status" className="flex flex-col gap-1">
        <p className="text-h4 font-semibold">{heading}</p>
        {line && <p className="text-control text-balance text-secondary">{line}</p>}
      </div>

      {phase === 'waiting-long' && (
        <div className="flex w-full flex-col gap-2">
          <Button
            size="sm"
            variant="secondary"
            icon={ExternalLink}
            fullWidth
            disabled={!authUrl}
            onClick={() => authUrl && void window.appAPI.shell.openExternal(authUrl)}
          >
            Open the page again
          </Button>
          <CopySignInLinkButton authUrl={authUrl} fullWidth />
          {moreWays}
        </div>
      )}
      {isWaiting && (
        <Button size="sm" variant="ghost" data-tour="signin.waiting-cancel" onClick={cancelBrowserSignIn}>
          Cancel
        </Button>
      )}
    </div>
  );
}
