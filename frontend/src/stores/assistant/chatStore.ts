import { randomTag } from '@shared/utils/randomTag';
import { create } from 'zustand';
import type {
  ActionProposal,
  ChatEndReason,
  ChatMessage,
  ChatSession,
  LinkChip,
  OutgoingMessage,
} from '@/utils/assistant/chat';

interface StreamingReply {
  id: string;
  startedAt: string;
  /** All that has come of it. */
  text: string;
  /** The bubbles that show. */
  settled: readonly string[];
  /** Whether the dots show. */
  typing: boolean;
}

type ChatLifecycle =
  | { kind: 'loading' }
  | { kind: 'idle'; session: ChatSession }
  | { kind: 'sending'; session: ChatSession; message: OutgoingMessage }
  | { kind: 'streaming'; session: ChatSession; message: OutgoingMessage; reply: StreamingReply }
  /** The transcript stays. */
  | { kind: 'ended'; reason: ChatEndReason };

/** What a guided fix asks, with buttons below the last message. */
export interface FixQuestion {
  id: string;
  options: ReadonlyArray<{ id: string; label: string }>;
  answerId: string | null;
}

interface ChatState {
  lifecycle: ChatLifecycle;
  messages: readonly ChatMessage[];
  linkChips: readonly LinkChip[];
  proposal: ActionProposal | null;
  fixQuestion: FixQuestion | null;
  /** The service takes no message before a person has shown that they are one. */
  needsHumanCheck: boolean;
  /** They wait for that. */
  heldMessages: readonly OutgoingMessage[];
  /** Goes with the next message. */
  humanCheckToken: string | null;
  /** The chat that has ended can be rated. */
  surveyEligible: boolean;
}

interface ChatWidget {
  isOpen: boolean;
  unreadCount: number;
}

const NEW_CHAT: ChatState = {
  lifecycle: { kind: 'loading' },
  messages: [],
  linkChips: [],
  proposal: null,
  fixQuestion: null,
  needsHumanCheck: false,
  heldMessages: [],
  humanCheckToken: null,
  surveyEligible: false,
};

/** The conversation with the assistant. */
export const useChatStore = create<ChatState & ChatWidget>(() => ({
  ...NEW_CHAT,
  isOpen: false,
  unreadCount: 0,
}));

const { getState: get, setState: set } = useChatStore;

export const openChat = () => set({ isOpen: true, unreadCount: 0 });
export const closeChat = () => set({ isOpen: false });
export const startOver = () => set({ ...NEW_CHAT, unreadCount: 0 });

export function addUnread(count: number): void {
  if (!get().isOpen) set(({ unreadCount }) => ({ unreadCount: unreadCount + count }));
}

export function addMessage(message: Pick<ChatMessage, 'sender' | 'text'> & Partial<ChatMessage>): void {
  const timestamp = new Date().toISOString();
  const id = `${message.sender}-${timestamp}-${randomTag(6)}`;
  set(({ messages }) => ({ messages: [...messages, { id, timestamp, ...message }] }));
}

/** Tells the operator something in the chat. */
export function addNotice(text: string): void {
  addMessage({ sender: 'system', text });
  addUnread(1);
}

export function loadSession(session: ChatSession): void {
  if (get().lifecycle.kind === 'loading') set({ lifecycle: { kind: 'idle', session } });
}

/** Answers false unless the chat is free for a message. */
export function startMessage(message: OutgoingMessage): boolean {
  const { lifecycle } = get();
  if (lifecycle.kind !== 'idle') return false;

  const { id, text } = message;
  set({ lifecycle: { kind: 'sending', session: lifecycle.session, message }, fixQuestion: null });
  addMessage({ id, sender: 'user', text, deliveryStatus: 'sending' });
  return true;
}

function setDelivery(deliveryStatus: ChatMessage['deliveryStatus']): void {
  const { lifecycle, messages } = get();
  if (lifecycle.kind !== 'sending' && lifecycle.kind !== 'streaming') return;

  const isOther = ({ id, deliveryStatus: current }: ChatMessage) =>
    id !== lifecycle.message.id || current === deliveryStatus;
  if (messages.every(isOther)) return;
  set({
    messages: messages.map((message) => (isOther(message) ? message : { ...message, deliveryStatus })),
  });
}

export const markDelivered = () => setDelivery('delivered');

export function startReply(id: string): void {
  const { lifecycle } = get();
  if (lifecycle.kind !== 'sending') return;

  const reply = { id, startedAt: new Date().toISOString(), text: '', settled: [], typing: true };
  set({ lifecycle: { ...lifecycle, kind: 'streaming', reply } });
}

export function changeReply(change: (reply: StreamingReply) => Partial<StreamingReply>): void {
  const { lifecycle } = get();
  if (lifecycle.kind !== 'streaming') return;
  set({ lifecycle: { ...lifecycle, reply: { ...lifecycle.reply, ...change(lifecycle.reply) } } });
}

/** Leaves the chat free for the next message, without what has come of a reply. */
export function dropReply(): void {
  const { lifecycle } = get();
  if (lifecycle.kind === 'sending') setDelivery(undefined);
  if (lifecycle.kind === 'sending' || lifecycle.kind === 'streaming') {
    set({ lifecycle: { kind: 'idle', session: lifecycle.session } });
  }
}

/** The same, with the reply in the transcript. */
export function commitReply(): void {
  const { lifecycle, messages } = get();
  dropReply();
  if (lifecycle.kind !== 'streaming') return;

  const { id, text, startedAt } = lifecycle.reply;
  // The service's own copy may have been quicker.
  if (text && !messages.some((message) => message.id === id)) {
    addMessage({ id, sender: 'bot', text, timestamp: startedAt });
    addUnread(1);
  }
}

/** The service wants to know first that a person is there. */
export function holdMessage(): void {
  const { lifecycle, heldMessages } = get();
  if (lifecycle.kind !== 'sending' && lifecycle.kind !== 'streaming') return;

  dropReply();
  set({
    needsHumanCheck: true,
    humanCheckToken: null,
    heldMessages: [...heldMessages, lifecycle.message],
  });
}

/** Takes them out of the transcript too, which they enter again when they are sent. */
export function takeHeldMessages(): readonly OutgoingMessage[] {
  const { heldMessages, messages } = get();
  const isHeld = ({ id }: ChatMessage) => heldMessages.some((held) => held.id === id);
  set({ heldMessages: [], messages: messages.filter((message) => !isHeld(message)) });
  return heldMessages;
}

/** Tells why there is no answer to the operator's message. */
export function failMessage(text: string): void {
  const { kind } = get().lifecycle;
  if (kind !== 'sending' && kind !== 'streaming') return;

  setDelivery(undefined);
  dropReply();
  addNotice(text);
}

export function endChat(reason: ChatEndReason): void {
  dropReply();
  if (get().lifecycle.kind === 'idle') {
    set({ lifecycle: { kind: 'ended', reason }, proposal: null, fixQuestion: null });
  }
}

export function answerFixQuestion(optionId: string): void {
  const { fixQuestion } = get();
  const option = fixQuestion?.options.find(({ id }) => id === optionId);
  if (!fixQuestion || !option || fixQuestion.answerId !== null) return;

  addMessage({ sender: 'user', text: option.label });
  set({ fixQuestion: { ...fixQuestion, answerId: optionId } });
}

/** Stops the fix that asks. */
export const cancelFixQuestion = () => set({ fixQuestion: null });

export function setProposalStatus(id: string, status: ActionProposal['status']): void {
  const { proposal } = get();
  if (proposal?.id === id) set({ proposal: { ...proposal, status } });
}
