/*
 * Draws the Help button and the popover that hangs from it. One open flag drives both: the button
 * flips it, while the popover and the children that lead elsewhere clear it through one shared
 * close function. The assistant button is added when accounts are on, and the problem form when
 * the cloud settings carry a web API address. The problem report is created here, above the
 * popover, and handed down to the form.
 */
import { CircleQuestionMark } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { Button, Heading, Popover } from '@/components/ui';
import { useGettingStartedProgress } from '@/hooks/guides/useGettingStartedProgress';
import { useProblemReport } from '@/hooks/guides/useProblemReport';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { areAccountsOn } from '@/stores/account/accountStore';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { AskAssistantButton } from './AskAssistantButton';
import { GettingStartedChecklist } from './GettingStartedChecklist';
import { QuickHelpSection } from './QuickHelpSection';
import { ReportProblemForm } from './ReportProblemForm';
import { UnreadDot } from './UnreadDot';

/** The way out when something is wrong, and how far a new church has come. */
export function HelpButton() {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const titleId = useId();
  const [isOpen, setOpen] = useState(false);
  // While something is being presented the progress count is left off the button, and so it is
  // once every step is done. Otherwise it reads like "2 of 6". It is hidden from screen readers,
  // which still get the word Help and any unread count.
  const isLive = useIsPresentingLive();
  const { doneCount, total, complete } = useGettingStartedProgress();
  // Called here and not in the form, so that whatever state the hook keeps lives as long as the
  // button, even if closing the popover unmounts the form.
  const report = useProblemReport();
  const close = () => setOpen(false);

  function toggle() {
    // The flag still holds its old value here, so an opening is counted and a closing is not.
    if (!isOpen) emitTelemetry({ kind: 'support.opened', v: 1, props: {} });
    setOpen(!isOpen);
  }

  return (
    <>
      <Button
        ref={triggerRef}
        size="sm"
        variant="ghost"
        icon={CircleQuestionMark}
        data-tour="topbar.help"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        className="text-secondary hover:text-primary"
        onClick={toggle}
      >
        Help
        <UnreadDot />
        {!isLive && !complete && (
          <span
            aria-hidden
            data-tour="topbar.help-progress"
            className="ml-1.5 rounded-full bg-surface-4 px-1.5 py-0.5 text-caption text-primary"
          >
            {doneCount} of {total}
          </span>
        )}
      </Button>

      <Popover
        isOpen={isOpen}
        onClose={close}
        triggerRef={triggerRef}
        ariaLabelledBy={titleId}
        align="end"
        minWidth={360}
        maxHeight={620}
        zClassName="z-(--z-notification)"
      >
        <Heading id={titleId} level={4} as="h2" className="border-b px-4 py-2.5">
          Help
        </Heading>
        <div data-help className="flex flex-col gap-5 p-4">
          <QuickHelpSection />
          <GettingStartedChecklist onClose={close} />
          {areAccountsOn() && <AskAssistantButton onClose={close} />}
          {window.appAPI.cloudSettings?.webApiUrl && <ReportProblemForm report={report} />}
        </div>
      </Popover>
    </>
  );
}
