/*
 * Shows the active card in one modal and keeps a step count that runs on from card to card. Each
 * card gets a context with the title id of the dialog and a reportSteps bound to its own request.
 * A card of several steps reports through it, and useSetupProgress joins these reports with the
 * waiting queue into the numbers of the header.
 */
import { type ReactNode, useCallback, useId, useMemo, useState } from 'react';
import { Modal, StepTransition } from '@/components/ui';
import { type CardRequest, guideStepCount } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { GuideCardContext } from './GuideCardContext';
import { MicDisclosureCard } from './MicDisclosureCard';
import { RecordingConsentCard } from './RecordingConsentCard';
import { SetupProgressHeader } from './SetupProgressHeader';
import { TelemetryConsentCard } from './TelemetryConsentCard';
import { TermsCard } from './TermsCard';
import { WelcomeCard } from './WelcomeCard';
import { WhatsNewCard } from './WhatsNewCard';

/**
 * There is no default case: a kind that is not listed here would leave the dialog without content.
 */
function GuideCard({ request }: { request: CardRequest }): ReactNode {
  switch (request.kind) {
    case 'legal':
      return <TermsCard request={request} />;
    case 'consent':
      return <TelemetryConsentCard />;
    case 'welcome':
      return <WelcomeCard request={request} />;
    case 'whats-new':
      return <WhatsNewCard request={request} />;
    case 'mic-disclosure':
      return <MicDisclosureCard request={request} />;
    case 'recording-consent':
      return <RecordingConsentCard request={request} />;
  }
}

/** Where the operator is among the steps of the cards that have followed each other. */
function useSetupProgress(active: CardRequest) {
  // done holds the steps of earlier cards, index the zero-based step within this card, and count
  // the steps of this card.
  const [progress, setProgress] = useState({
    id: active.id,
    done: 0,
    index: 0,
    count: guideStepCount(active),
  });
  const waiting = useGuideStore(({ queue }) => queue.reduce((sum, guide) => sum + guideStepCount(guide), 0));

  // Set while rendering, so React renders again at once and the new card is not painted with old
  // numbers. The whole count of the previous card is added, whichever step it was left at: done 1
  // and count 2 become done 3, index 0.
  if (progress.id !== active.id) {
    const { done, count } = progress;
    setProgress({ id: active.id, done: done + count, index: 0, count: guideStepCount(active) });
  }

  // A report under another id is dropped, so a card on its way out cannot move the numbers of the
  // next one. The count can shrink but not grow: a card that began with 2 and reported 1 stays at
  // 1.
  const report = useCallback(
    (id: string, index: number, count: number) =>
      setProgress((now) => (now.id === id ? { ...now, index, count: Math.min(count, now.count) } : now)),
    [],
  );

  // With done 1, index 0, count 2 and one step waiting, this gives step 2 of 4. The cap keeps
  // current from passing total when the count has shrunk below the index.
  const total = progress.done + progress.count + waiting;
  return { current: Math.min(progress.done + progress.index + 1, total), total, report };
}

interface GuideCardFrameProps {
  active: CardRequest;
  exiting: boolean;
}

/** One dialog for all cards that follow each other. It is left by a card's own buttons. */
export function GuideCardFrame({ active, exiting }: GuideCardFrameProps) {
  const titleId = useId();
  const { current, total, report } = useSetupProgress(active);

  return (
    <Modal
      bare
      open={!exiting}
      onClose={() => {}}
      closeOnBackdrop={false}
      closeOnEsc={false}
      size="sm"
      layer="guide"
      aria-labelledby={titleId}
    >
      <div className="overflow-y-auto">
        <div aria-live="polite">{total > 1 && <SetupProgressHeader current={current} total={total} />}</div>
        <StepTransition step={active} stepKey={({ id }) => id} direction="forward">
          {(request) => (
            <GuideCardHost titleId={titleId} requestId={request.id} report={report}>
              <GuideCard request={request} />
            </GuideCardHost>
          )}
        </StepTransition>
      </div>
    </Modal>
  );
}

interface GuideCardHostProps {
  titleId: string;
  requestId: string;
  report(id: string, index: number, count: number): void;
  children: ReactNode;
}

function GuideCardHost({ titleId, requestId, report, children }: GuideCardHostProps) {
  // The memo is needed, not just quicker. A card may report from an effect that depends on
  // reportSteps, and each accepted report renders the frame again; a new function on every render
  // would run that effect without end.
  const host = useMemo(
    () => ({ titleId, reportSteps: (index: number, count: number) => report(requestId, index, count) }),
    [titleId, requestId, report],
  );
  return <GuideCardContext value={host}>{children}</GuideCardContext>;
}
