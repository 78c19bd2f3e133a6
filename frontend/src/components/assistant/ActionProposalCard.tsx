/*
 * Puts an action of the assistant to the operator, with buttons to confirm or decline it. The
 * status comes from the chat store by way of the proposal: 'pending' waits for an answer,
 * 'sending' keeps the buttons but blocks them, and 'inert' fades the card and removes them. A
 * timer here turns a pending proposal inert when it expires.
 */
import { X } from 'lucide-react';
import { useEffect } from 'react';
import { Button, cn, IconButton } from '@/components/ui';
import { confirmProposal, declineProposal } from '@/services/assistant/answerProposal';
import { setProposalStatus } from '@/stores/assistant/chatStore';
import type { ActionProposal } from '@/utils/assistant/chat';
import { PROPOSAL_TEXTS } from '@/utils/assistant/proposals';

/** A longer wait would overflow the browser's timer. */
const MAX_WAIT_MS = 2 ** 31 - 1;

/** Something that the assistant does in the operator's account only once they have agreed to it. */
export function ActionProposalCard({ proposal }: { proposal: ActionProposal }) {
  const { id, action, email, expiresAt, say, status } = proposal;
  const { prompt, confirmLabel, confirmingLabel, isDestructive } = PROPOSAL_TEXTS[action];
  const isSending = status === 'sending';
  const isActive = status !== 'inert';

  useEffect(() => {
    // An `expiresAt` that can't be parsed gives NaN, and the card then gets no timer.
    const leftMs = Date.parse(expiresAt ?? '') - Date.now();
    // Only a pending proposal can expire. Once the status changes to 'sending', the cleanup stops
    // the timer, so the card can't go inert under a running request.
    if (Number.isNaN(leftMs) || status !== 'pending') return;

    // With 90 seconds left the timer waits 90000 ms. If the time passed 5 seconds ago, -5000
    // becomes 0 and the card goes inert almost at once.
    const timer = setTimeout(
      () => setProposalStatus(id, 'inert'),
      Math.min(Math.max(0, leftMs), MAX_WAIT_MS),
    );
    return () => clearTimeout(timer);
  }, [id, expiresAt, status]);

  return (
    <div
      data-testid="action-proposal-card"
      data-action={action}
      data-state={isActive ? 'active' : 'inert'}
      className={cn('rounded-lg border border-default bg-surface-2 p-3', !isActive && 'opacity-50')}
    >
      {say && <p className="mb-1 text-caption text-secondary">{say}</p>}
      <p className="text-small font-semibold">{prompt}</p>
      <p className="text-control wrap-anywhere text-secondary">{email}</p>
      {isActive && (
        <div className="mt-3 flex items-center gap-2">
          <Button
            size="sm"
            variant={isDestructive ? 'danger' : 'primary'}
            loading={isSending}
            onClick={() => void confirmProposal()}
          >
            {isSending ? confirmingLabel : confirmLabel}
          </Button>
          <IconButton icon={X} size="sm" label="No thanks" disabled={isSending} onClick={declineProposal} />
        </div>
      )}
    </div>
  );
}
