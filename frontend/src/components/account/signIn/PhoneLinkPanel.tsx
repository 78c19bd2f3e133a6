/*
 * Signs the operator in with a code that they type into their phone. The hook runs the attempt and
 * moves the phase from 'starting' to 'code' to 'approved', or to 'error' when a step fails, and
 * the panel draws one view for each. A new code means a new attempt number, which aborts the old
 * run and starts the effect afresh. Unmounting aborts it as well.
 */
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Button, Heading, Spinner } from '@/components/ui';
import { completeSignIn } from '@/services/account/signIn/completeSignIn';
import {
  PHONE_LINK_MESSAGES,
  PhoneLinkError,
  type PhoneLinkFailure,
  startPhoneLink,
} from '@/services/account/signIn/phoneLink';
import { reportSignInFailure } from '@/services/account/signIn/reportSignInFailure';
import { reportLabelledError } from '@/utils/errorReporting';

/**
 * The name decides which data exists: a code only under 'code', a failure kind only under 'error'.
 */
type Phase =
  | { name: 'starting' }
  | { name: 'code'; code: string }
  | { name: 'approved' }
  | { name: 'error'; kind: PhoneLinkFailure };

/** Runs one attempt after another, each with a code of its own, for as long as the panel is shown. */
function usePhoneLink(onSignedIn?: () => void) {
  const [phase, setPhase] = useState<Phase>({ name: 'starting' });
  const [attempt, setAttempt] = useState(0);
  // Calls the newest `onSignedIn` without making it a dependency. As one, a parent that passes a
  // new function on each render would abort the attempt and change the code while it is being
  // typed.
  const reportSignedIn = useEffectEvent(() => onSignedIn?.());

  useEffect(() => {
    // Each run has its own controller, so aborting an old attempt can't touch the one that follows
    // it.
    const abort = new AbortController();
    // Drops updates from an aborted run, which could otherwise put an old code over that of the
    // new attempt.
    const show = (next: Phase) => {
      if (!abort.signal.aborted) setPhase(next);
    };

    async function signIn(): Promise<void> {
      const link = await startPhoneLink(abort.signal);
      show({ name: 'code', code: link.codeDisplay });
      // Runs from the inside out: `link.signIn` reports the approval through its callback, and its
      // result then goes to `completeSignIn`. 'approved' thus stays up while the sign-in is being
      // completed.
      await completeSignIn(await link.signIn(() => show({ name: 'approved' })));
      // `completeSignIn` isn't given the signal, so an abort during it only keeps the callback
      // from being called.
      if (!abort.signal.aborted) reportSignedIn();
    }

    // Replaces the error of the previous attempt when the operator asks for a new code.
    show({ name: 'starting' });
    signIn().catch((error) => {
      // Leaving the panel or starting over is no failure, so nothing is reported or shown for it.
      if (abort.signal.aborted) return;
      reportLabelledError('PhoneLinkPanel.signIn', error, { attempt });
      // An error of another type, such as one thrown while completing the sign-in, has no kind of
      // its own and becomes 'signin-failed'.
      const kind = error instanceof PhoneLinkError ? error.kind : 'signin-failed';
      reportSignInFailure('phone_link_failed', kind, 'PhoneLinkPanel');
      show({ name: 'error', kind });
    });
    return () => abort.abort();
  }, [attempt]);

  return { phase, startOver: () => setAttempt((count) => count + 1) };
}

function Status({ children }: { children: string }) {
  return (
    <div role="status" className="flex flex-col items-center gap-3 py-8 text-small text-secondary">
      <Spinner label="" />
      {children}
    </div>
  );
}

function Step({ number, children }: { number: number; children: ReactNode }) {
  return (
    <li className="flex gap-3 text-small">
      <span className="grid size-5.5 shrink-0 place-items-center rounded-full bg-surface-3 text-caption font-semibold text-secondary">
        {number}
      </span>
      <span className="min-w-0 flex-1">{children}</span>
    </li>
  );
}

function TypeTheCode({ code }: { code: string }) {
  return (
    <div className="flex flex-col gap-4">
      <div>
        <Heading level={4} as="h3">
          Sign in with your phone
        </Heading>
        <p className="text-control text-secondary">
          Your phone won't ask on its own. Open the app and follow these steps.
        </p>
      </div>
      <ol className="flex flex-col gap-3">
        <Step number={1}>Open the Orvane app on your phone and sign in.</Step>
        <Step number={2}>Tap Account, then "Sign in a computer".</Step>
        <Step number={3}>
          Type this code into your phone:
          <span
            data-tour="signin.phone-code"
            className="mt-2 block rounded-md border border-default bg-surface-2 py-3 text-center text-display font-semibold tracking-widest tabular-nums select-text"
          >
            {code}
          </span>
        </Step>
      </ol>
    </div>
  );
}

export function PhoneLinkPanel({ onSignedIn, onBack }: { onSignedIn?(): void; onBack(): void }) {
  // Back is hidden once the phone has approved, as the sign-in is then being completed.
  // 'unavailable' is the one error without a button for a new code.
  const { phase, startOver } = usePhoneLink(onSignedIn);

  return (
    <div data-tour="signin.phone-panel" className="flex flex-col items-start gap-3">
      {phase.name !== 'approved' && (
        <Button size="sm" variant="ghost" icon={ArrowLeft} className="-ml-2.5" onClick={onBack}>
          Back
        </Button>
      )}
      <div className="w-full">
        {phase.name === 'starting' && <Status>Getting your code…</Status>}
        {phase.name === 'approved' && <Status>Signed in from your phone. One moment…</Status>}
        {phase.name === 'code' && <TypeTheCode code={phase.code} />}
        {phase.name === 'error' && (
          <div role="alert" className="flex flex-col items-start gap-4 py-2">
            <p className="text-small">{PHONE_LINK_MESSAGES[phase.kind]}</p>
            {phase.kind !== 'unavailable' && (
              <Button size="sm" data-tour="signin.phone-newcode" onClick={startOver}>
                Get a new code
              </Button>
            )}
          </div>
        )}
      </div>
    </div>
  );
}
