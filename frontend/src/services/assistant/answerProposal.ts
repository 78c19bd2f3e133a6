/*
 * Settles the proposal that is pending in the chat store. Confirming waits for the service and
 * puts the outcome in the chat, while declining clears the proposal at once and does not wait.
 * Both act only on the status 'pending', so a second press while one is being sent does nothing.
 */
import { proposalResultSchema } from '@cloud/assistant';
import { addMessage, setProposalStatus, useChatStore } from '@/stores/assistant/chatStore';
import { PROPOSAL_TEXTS } from '@/utils/assistant/proposals';
import { askChat, tellChat } from './chatApi';
import { currentConversation } from './conversation';

function pendingProposal() {
  const { proposal } = useChatStore.getState();
  return proposal?.status === 'pending' ? proposal : null;
}

/** Has the service do what it offered, and says in the chat what came of it. */
export async function confirmProposal(): Promise<void> {
  const proposal = pendingProposal();
  if (!proposal) return;

  const { id, action } = proposal;
  const conversation = currentConversation();
  setProposalStatus(id, 'sending');
  const result = await askChat('/actions/confirm', {
    body: { proposal_id: id },
    answer: proposalResultSchema,
  });
  if (conversation.aborted) return;

  // Another proposal may have taken its place during the wait, and that one must stay.
  if (useChatStore.getState().proposal?.id === id) useChatStore.setState({ proposal: null });
  // A null result means that the call failed, and gives the failure text of this action. A result
  // with an empty message reads 'Done.'.
  addMessage({
    id: `act-${id}${result ? '' : '-failed'}`,
    sender: 'bot',
    text: result ? result.message || 'Done.' : PROPOSAL_TEXTS[action].failure,
  });
}

export function declineProposal(): void {
  const proposal = pendingProposal();
  if (!proposal) return;

  useChatStore.setState({ proposal: null });
  void tellChat('/actions/decline', { proposal_id: proposal.id });
}
