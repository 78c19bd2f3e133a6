/*
 * Supplies the wording for each action the assistant can propose. The table is keyed by
 * `ProposalAction`, so an action added to that type does not compile until it has texts here.
 */
import type { ProposalAction } from './chat';

interface ProposalTexts {
  prompt: string;
  confirmLabel: string;
  confirmingLabel: string;
  failure: string;
  /**
   * Left out means not destructive; only removing a member sets it.
   */
  isDestructive?: boolean;
}

/** What the operator reads of each thing that the assistant would do in their account. */
export const PROPOSAL_TEXTS: Record<ProposalAction, ProposalTexts> = {
  invite_member: {
    prompt: 'Invite this person to your church?',
    confirmLabel: 'Send invitation',
    confirmingLabel: 'Sending…',
    failure: "I couldn't send that invitation. You can invite people yourself from your dashboard.",
  },
  remove_member: {
    prompt: 'Remove this person from your church?',
    confirmLabel: 'Remove',
    confirmingLabel: 'Removing…',
    failure: "I couldn't remove them. You can do it yourself from your dashboard.",
    isDestructive: true,
  },
};
