/*
 * Folds out a small form for describing a problem and swaps it for a thank-you once the report is
 * sent. It keeps no state of its own: the text, the stage of sending and the actions all come in
 * with `report`. The stage alone decides what is drawn, from collapsed through form and sending to
 * success.
 */
import { CircleCheck, Send } from 'lucide-react';
import { useId } from 'react';
import { Button, cn, DropdownChevron, FIELD_FRAME, Icon } from '@/components/ui';
import type { useProblemReport } from '@/hooks/guides/useProblemReport';

/**
 * Enforced by the browser on what is typed or pasted, counted in UTF-16 units, so an emoji usually
 * takes two or more.
 */
const MAX_LENGTH = 10_000;

/**
 * Kept outside the component so that the ref stays the same function on each render. An inline one
 * would be called again after every keystroke and grab the focus each time. React passes null when
 * the box goes away, hence the `?.`.
 */
const takeFocus = (box: HTMLTextAreaElement | null) => box?.focus();

export function ReportProblemForm({ report }: { report: ReturnType<typeof useProblemReport> }) {
  const formId = useId();
  const { state, text, canSend, setText, send, toggle } = report;
  // Success counts as open too, so the thank-you stays visible until the section is toggled. The
  // wrapper stays in the page while hidden, which keeps the id in `aria-controls` pointing at
  // something.
  const isOpen = state !== 'collapsed';
  const isSending = state === 'sending';

  return (
    <section className="flex flex-col gap-2">
      <Button
        fullWidth
        size="sm"
        variant="secondary"
        data-tour="helpdrawer.reportProblem"
        aria-expanded={isOpen}
        aria-controls={formId}
        rightIcon={<DropdownChevron isOpen={isOpen} />}
        onClick={toggle}
      >
        Report a problem
      </Button>

      <div id={formId} hidden={!isOpen}>
        {state === 'success' && (
          <p role="status" className="flex items-center gap-2 py-1 text-control">
            <Icon icon={CircleCheck} size={16} className="text-success" />
            Thanks — we got it and we'll take a look.
          </p>
        )}
        {(state === 'form' || isSending) && (
          <div className="flex flex-col gap-2">
            <textarea
              ref={takeFocus}
              rows={4}
              dir="auto"
              maxLength={MAX_LENGTH}
              aria-label="What went wrong?"
              placeholder="What went wrong?"
              disabled={isSending}
              value={text}
              onChange={(event) => setText(event.target.value)}
              className={cn(FIELD_FRAME, 'w-full resize-none p-2.5 disabled:opacity-50')}
            />
            <Button size="sm" icon={Send} loading={isSending} disabled={!canSend} onClick={send}>
              {isSending ? 'Sending…' : 'Send'}
            </Button>
            <p className="text-caption text-tertiary">
              We include recent app logs to help us investigate. No slides, lyrics, or personal details are
              sent.
            </p>
          </div>
        )}
      </div>
    </section>
  );
}
