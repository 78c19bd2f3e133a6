/*
 * Asks for the church's agreement before posts are used, or sends the person to the owner. The
 * kind picks the dialog, and for the agreement also whether the wording is that of a first or a
 * repeated one. Agreeing takes two ticks; the dialog then switches the posts on and cannot be
 * dismissed while that call runs.
 */
import { useState } from 'react';
import { WebPageLink } from '@/components/account/WebPageLink';
import { Button, Checkbox, Modal } from '@/components/ui';
import type { ConsentPrompt as PromptKind } from '@/hooks/sundayPosts/useConsentPrompt';
import { switchPosts } from '@/services/sundayPosts/saving/switchPosts';
import { CONSENT_TERMS, CONSENT_TEXTS as TEXTS } from '@/utils/sundayPosts/records/consentTexts';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/wording/postLooks';

interface PromptProps {
  open: boolean;
  onClose(): void;
}

/**
 * Changes no setting: its one button does the same as closing.
 */
function AskOwnerDialog({ open, onClose }: PromptProps) {
  return (
    <Modal
      {...{ open, onClose }}
      bare
      size="sm"
      aria-labelledby="sunday-posts-ask-owner-title"
      className="gap-3 p-6 text-center"
    >
      <h2 id="sunday-posts-ask-owner-title" className="text-h4 font-semibold">
        {SUNDAY_POSTS_NAME} is off
      </h2>
      <p className="text-small text-secondary">Ask your church's owner to turn it on.</p>
      <Button fullWidth onClick={onClose} className="mt-2">
        OK
      </Button>
    </Modal>
  );
}

/** What the church agrees to, to be read where it is asked. */
function ConsentTermsText() {
  return (
    <section
      aria-label={TEXTS.termsHeading}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it
      tabIndex={0}
      className="flex h-56 shrink-0 flex-col gap-2.5 overflow-y-auto rounded-md border border-default bg-surface-2 p-3 text-control text-secondary"
    >
      {CONSENT_TERMS.map(({ heading, text }) => (
        <p key={heading}>
          <strong className="font-semibold text-primary">{heading}</strong> {text}
        </p>
      ))}
    </section>
  );
}

function ConsentDialog({ open, onClose, isAgain }: PromptProps & { isAgain: boolean }) {
  // Both boxes start empty and are emptied again when the dialog is dismissed, so an old tick does
  // not carry over to the next opening.
  const [hasAgreed, setAgreed] = useState(false);
  // Ticked apart from the terms; the agree button stays disabled until both are set.
  const [maySpeak, setMaySpeak] = useState(false);
  // While true, the boxes and both buttons are locked, and so are Escape and the backdrop.
  const [isBusy, setBusy] = useState(false);
  // A repeated agreement has its own title, introduction and button label. The tick labels, the
  // link text and the terms are the same in both cases.
  const { title, intro, agree } = isAgain ? TEXTS.again : TEXTS;

  function close() {
    // The modal's own closing and the "not now" button both come through here, so neither can
    // remove the dialog during the switch.
    if (isBusy) return;
    setAgreed(false);
    setMaySpeak(false);
    onClose();
  }

  // Does not call onClose. The dialog stays until the parent sets open to false, and its controls
  // are usable again once the call has returned.
  async function turnOn() {
    setBusy(true);
    await switchPosts(true);
    setBusy(false);
  }

  return (
    <Modal
      open={open}
      onClose={close}
      bare
      closeOnBackdrop={!isBusy}
      closeOnEsc={!isBusy}
      aria-labelledby="sunday-posts-consent-title"
      className="max-h-[85vh] max-w-140"
    >
      <div
        data-tour="sundayposts.consent-dialog"
        className="flex min-h-0 flex-col gap-3.5 overflow-y-auto p-6"
      >
        <h2 id="sunday-posts-consent-title" className="text-h3 font-semibold">
          {title}
        </h2>
        <p className="text-small text-secondary">{intro}</p>
        <ConsentTermsText />
        <WebPageLink route="/terms" className="self-start">
          {TEXTS.termsLink}
        </WebPageLink>
        <Checkbox label={TEXTS.termsTick} checked={hasAgreed} onChange={setAgreed} disabled={isBusy} />
        <Checkbox label={TEXTS.speakerTick} checked={maySpeak} onChange={setMaySpeak} disabled={isBusy} />
        <div className="mt-1 flex gap-2">
          <Button
            loading={isBusy}
            disabled={!hasAgreed || !maySpeak}
            data-tour="sundayposts.consent-agree"
            onClick={turnOn}
            className="flex-1"
          >
            {agree}
          </Button>
          <Button variant="secondary" disabled={isBusy} onClick={close} className="flex-1">
            {TEXTS.notNow}
          </Button>
        </div>
      </div>
    </Modal>
  );
}

/** Stands in place of the posts until the church has agreed to them. */
export function ConsentPrompt({ kind, ...prompt }: PromptProps & { kind: PromptKind }) {
  // Each kind other than "ask-owner" leads to the agreement. The two dialogs are different
  // components, so a change between them starts with empty tick boxes.
  return kind === 'ask-owner' ? (
    <AskOwnerDialog {...prompt} />
  ) : (
    <ConsentDialog {...prompt} isAgain={kind === 'agree-again'} />
  );
}
