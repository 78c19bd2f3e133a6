/*
 * Turns the events of one reply into changes of the chat store. Tokens collect in the streaming
 * reply; once the reply is complete, typeReply is started on the final text, and finish waits for
 * it. Links, proposals, errors and the end of the chat go to the store or to other modules as they
 * come. The caller passes each event to receive in order and then calls finish, which also covers
 * a stream that broke off.
 */
import { CHAT_END_REASONS, HUMAN_CHECK_CODES, type ReplyEvent } from '@cloud/assistant';
import {
  addMessage,
  changeReply,
  commitReply,
  dropReply,
  failMessage,
  holdMessage,
  markDelivered,
  startReply,
  useChatStore,
} from '@/stores/assistant/chatStore';
import { queueAction } from './actions/runActions';
import { finishChat } from './chatSession';
import { typeReply } from './typeReply';

type EventOf<Type extends ReplyEvent['type']> = Extract<ReplyEvent, { type: Type }>;

/**
 * An address that cannot be parsed gives undefined here and is turned down like any other scheme.
 */
const isHttps = (address: string) => URL.parse(address)?.protocol === 'https:';

function addLink({ title, url }: EventOf<'action'>): void {
  const { lifecycle, linkChips } = useChatStore.getState();
  if (!title || !url || !isHttps(url)) return;

  const messageId = lifecycle.kind === 'streaming' ? lifecycle.reply.id : '';
  // The id joins message and address, so a link repeated within one reply shows once, while a
  // later reply may offer it again.
  const id = `${messageId}:${url}`;
  if (linkChips.some((chip) => chip.id === id)) return;
  useChatStore.setState({ linkChips: [...linkChips, { id, messageId, title, url }] });
}

function offer({
  proposal_id: id,
  action,
  params,
  expires_at: expiresAt,
  say,
}: EventOf<'action_proposal'>): void {
  const proposal = { id, action, email: params.email, expiresAt, say, status: 'pending' as const };
  useChatStore.setState({ proposal });
}

function fail({ code = '', message }: EventOf<'error'>): void {
  // A message refused until a person is confirmed is held for sending again rather than marked as
  // failed.
  if (HUMAN_CHECK_CODES.includes(code)) holdMessage();
  else failMessage(message || 'An error occurred');
}

/** What the assistant said last is not what it wants to have said. */
function correctLastReply(text: string): void {
  const { messages } = useChatStore.getState();
  // Lines of a guided fix also have the sender 'bot' but are not part of the service's reply, so
  // they are passed over. With no match the index is -1, no message is found and nothing changes.
  const index = messages.findLastIndex(({ sender, isFixLine }) => sender === 'bot' && !isFixLine);
  const message = messages[index];
  if (message) useChatStore.setState({ messages: messages.with(index, { ...message, text }) });
}

/** Turns the events of one reply into what the operator sees. */
export function receiveReply(sentAtMs: number) {
  let firstActionLine: string | undefined;
  let typing: { done: Promise<void>; stop: AbortController } | undefined;

  function startTyping(text: string): void {
    typing?.stop.abort();
    const stop = new AbortController();
    // The time since sending goes along, so typeReply can take into account how long the operator
    // has already waited.
    typing = { stop, done: typeReply(text.trim(), Date.now() - sentAtMs, stop.signal) };
  }

  /** Answers whether the reply was being typed. */
  function stopTyping(): boolean {
    const wasTyping = typing !== undefined;
    typing?.stop.abort();
    typing = undefined;
    return wasTyping;
  }

  /** Also for a stream that breaks off before it says that the reply is complete. */
  function endReply(fullText?: string): void {
    const { lifecycle } = useChatStore.getState();
    // The first words of an action win over the full text, and that over the collected tokens.
    // With the token "No", an action saying "Yes" and the full text "No", "Yes" is typed.
    if (lifecycle.kind === 'streaming') startTyping(firstActionLine ?? fullText ?? lifecycle.reply.text);
    else dropReply();
  }

  function retract(text: string): void {
    const wasTyping = stopTyping();
    // A reply already in the transcript is corrected there. One still streaming has its text
    // replaced and its settled part emptied, so none of the old words stay.
    if (useChatStore.getState().lifecycle.kind !== 'streaming') correctLastReply(text);
    else changeReply(() => ({ text, settled: [] }));
    // Its typing has been stopped, so the replacement is committed at once instead of being typed
    // out.
    if (wasTyping) commitReply();
  }

  function receive(event: ReplyEvent): void {
    // Any event but an error shows that the service took the message, even one that displays
    // nothing.
    if (event.type !== 'error') markDelivered();

    switch (event.type) {
      case 'message_started':
        startReply(event.bot_message_id);
        break;
      case 'message_start':
        startReply(event.messageId);
        break;
      case 'token':
        changeReply(({ text }) => ({ text: text + event.content }));
        break;
      case 'message_end':
        endReply(event.full_text);
        break;
      case 'rate_info':
        useChatStore.setState({ needsHumanCheck: false });
        break;
      case 'message':
        // A whole message takes the place of the reply, so typing stops first and the unfinished
        // reply is dropped after it.
        stopTyping();
        addMessage({ sender: event.sender === 'system' ? 'system' : 'bot', text: event.text });
        dropReply();
        break;
      case 'retract':
        retract(event.replacement_text ?? '');
        break;
      case 'action':
        // Only the first action with words counts. An empty say becomes undefined, so it does not
        // take the place of a later one.
        firstActionLine ??= event.say || undefined;
        if (event.action === 'link') addLink(event);
        else queueAction(event);
        break;
      case 'action_proposal':
        offer(event);
        break;
      case 'session_ended':
        // A reason that is not in the list is treated as 'escalated'.
        finishChat(CHAT_END_REASONS.find((reason) => reason === event.reason) ?? 'escalated');
        break;
      case 'error':
        stopTyping();
        fail(event);
    }
  }

  return {
    receive,
    stopTyping,

    /** Settles once the whole reply shows. */
    async finish(): Promise<void> {
      // No typing means that no message_end came, or that the reply was replaced or failed.
      // endReply then types what was collected, or drops the reply if none is streaming.
      if (!typing) endReply();
      await typing?.done;
    },
  };
}
