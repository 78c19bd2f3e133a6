import type { CHAT_END_REASONS, PROPOSAL_ACTIONS } from '@cloud/assistant';

export interface ChatSession {
  userId: string;
  /** Earlier messages belong to other chats. */
  startedAt?: string;
}

export interface ChatMessage {
  id: string;
  /** An agent is a person of the support team; the system tells what became of a message or the chat. */
  sender: 'user' | 'bot' | 'agent' | 'system';
  text: string;
  /** ISO 8601, which sorts as text. */
  timestamp: string;
  /** Of the operator's own. */
  deliveryStatus?: 'sending' | 'delivered';
  /** Said by a guided fix on this computer. The service knows nothing of it, and takes none of it back. */
  isFixLine?: boolean;
}

/** What the operator asks. */
export interface OutgoingMessage {
  /** Also in the transcript. */
  id: string;
  text: string;
  /** Of the button that wrote it. */
  quickReply?: string;
}

export interface LinkChip {
  id: string;
  /** It shows below this message. */
  messageId: string;
  title: string;
  url: string;
}

export type ProposalAction = (typeof PROPOSAL_ACTIONS)[number];

/** Something in the operator's account that the assistant would do for them. */
export interface ActionProposal {
  id: string;
  action: ProposalAction;
  /** Whom it is about. */
  email: string;
  expiresAt?: string;
  say?: string;
  status: 'pending' | 'sending' | 'inert';
}

export type ChatEndReason = (typeof CHAT_END_REASONS)[number];
