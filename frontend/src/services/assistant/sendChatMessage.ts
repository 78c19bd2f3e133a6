/*
 * Takes one message from the user's text to the finished reply. `sendChatMessage` waits until the
 * conversation is idle and claims the chat with `startMessage`, then runs `exchange` or, without a
 * network, hands the text to the offline queue. `exchange` gets a token, posts the message and
 * feeds the events of the answer to a reply receiver; what goes wrong there ends as a text in the
 * chat store. The conversation's abort signal cuts off both the request and the reading of the
 * reply.
 */
import { HUMAN_CHECK_HEADER, MAX_CHAT_MESSAGE_LENGTH } from '@cloud/assistant';
import { errorName } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import {
  addNotice,
  dropReply,
  failMessage,
  startMessage,
  takeHeldMessages,
  useChatStore,
} from '@/stores/assistant/chatStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import type { OutgoingMessage } from '@/utils/assistant/chat';
import { createRendererLogger } from '@/utils/logger';
import { chatToken, requestChat } from './chatApi';
import { tellContext } from './context/contextSync';
import { currentConversation, whenIdle } from './conversation';
import { saveForLater } from './offlineQueue';
import { readReplyEvents } from './readReplyEvents';
import { receiveReply } from './receiveReply';

/** Until the answer starts. */
const ANSWER_LIMIT_MS = 20_000;

const FAILED = 'Wrenna ran into a problem with that message. Try again.';
const NO_TOKEN = "Wrenna couldn't confirm your sign-in. Check your connection and try again.";
const NO_CONNECTION = "Wrenna can't reach the internet right now. Check your connection and try again.";

const logger = createRendererLogger('Wrenna');

async function postMessage(
  { id, text, quickReply }: OutgoingMessage,
  token: string,
  conversation: AbortSignal,
) {
  // Read and cleared before anything is awaited, so one human check goes out with one message and
  // the next is posted without the header.
  const { humanCheckToken } = useChatStore.getState();
  if (humanCheckToken) useChatStore.setState({ humanCheckToken: null });

  // The timer starts after this, so the time spent on the context does not count towards the 20
  // seconds.
  const contextSeq = await tellContext();
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(new DOMException('No answer', 'TimeoutError')), ANSWER_LIMIT_MS);

  // The timer is cleared as soon as the request settles. A long reply may therefore stream past
  // the limit, while the conversation's signal can still end it.
  return requestChat('POST', '/message', token, {
    headers: { 'Idempotency-Key': id, ...(humanCheckToken && { [HUMAN_CHECK_HEADER]: humanCheckToken }) },
    body: { message: text, quick_reply: quickReply, client_message_id: id, context_seq: contextSeq },
    signal: AbortSignal.any([conversation, limit.signal]),
  }).finally(() => clearTimeout(timer));
}

/**
 * A body that is not JSON, is no record, or has a missing or empty `detail` gives the general
 * text, so a refusal never shows up blank.
 */
async function refusalText(response: Response): Promise<string> {
  const body: unknown = await response.json().catch(() => null);
  return isRecord(body) && typeof body.detail === 'string' && body.detail ? body.detail : FAILED;
}

function failureText(error: unknown): string {
  // `fetch` rejects so without a network, and a stream that breaks off in the middle.
  const isConnection = error instanceof TypeError || errorName(error) === 'TimeoutError';
  // The `TimeoutError` with which `postMessage` gives up comes here too, so 20 seconds of silence
  // read as a lost connection.
  return isConnection ? NO_CONNECTION : FAILED;
}

function keepForLater(userId: string, text: string): void {
  dropReply();
  addNotice(
    saveForLater(userId, text)
      ? "You're offline. Your message has been saved."
      : "You're offline, and your message couldn't be saved. Send it again once you're connected.",
  );
}

async function exchange(message: OutgoingMessage, conversation: AbortSignal): Promise<void> {
  // The start time is taken before the token is fetched, so it covers the whole wait for an
  // answer.
  const reply = receiveReply(Date.now());
  conversation.addEventListener('abort', reply.stopTyping);

  try {
    const token = await chatToken();
    if (!token) return failMessage(NO_TOKEN);

    const response = await postMessage(message, token, conversation);
    if (!response.ok || !response.body) {
      logger.warn('Wrenna message rejected', { status: response.status });
      return failMessage(await refusalText(response));
    }

    let isAnswered = false;
    for await (const event of readReplyEvents(response.body)) {
      // An event can still arrive after the conversation was aborted, and it must not be shown in
      // the chat that follows.
      if (conversation.aborted) return;
      isAnswered = true;
      reply.receive(event);
    }
    // As from the sign-in page of a public network, which answers for everybody.
    if (!isAnswered) return failMessage(FAILED);
    await reply.finish();
  } catch (error) {
    // Aborting makes a running request reject as well, which is no failure to tell the user about.
    if (conversation.aborted) return;
    reply.stopTyping();
    logger.warn('Wrenna send failed', { error: errorName(error) });
    failMessage(failureText(error));
  } finally {
    // The signal can outlive this message, and without this line each exchange would leave a
    // listener on it.
    conversation.removeEventListener('abort', reply.stopTyping);
  }
}

/** Asks the assistant, once the chat is free, and settles when its whole reply shows. */
export async function sendChatMessage(userId: string, text: string, quickReply?: string): Promise<void> {
  // Cut first and trimmed after, so the text stays within the limit. Blank input becomes an empty
  // text and goes no further.
  const message = {
    id: crypto.randomUUID(),
    text: text.slice(0, MAX_CHAT_MESSAGE_LENGTH).trim(),
    quickReply,
  };
  if (!message.text) return;

  let conversation: AbortSignal;
  // Waiting and claiming are separate steps, so the chat may be taken in between. When
  // `startMessage` refuses, the wait begins again with the conversation of that moment, which may
  // be a new one.
  do {
    conversation = currentConversation();
    try {
      await whenIdle(conversation);
    } catch {
      return;
    }
  } while (!startMessage(message));

  withdrawProposal();
  // Looked at only after the wait, which may have lasted as long as an earlier reply.
  if (useOnlineStatusStore.getState().isOnline) await exchange(message, conversation);
  else keepForLater(userId, message.text);
}

/** Sends what the service would not take before it knew that a person is there. */
export async function passHumanCheck(userId: string, token: string): Promise<void> {
  const conversation = currentConversation();
  useChatStore.setState({ humanCheckToken: token });

  for (const { text, quickReply } of takeHeldMessages()) {
    // `sendChatMessage` takes whichever conversation is current, so without this check the rest of
    // the held messages would go into the next chat.
    if (conversation.aborted) return;
    await sendChatMessage(userId, text, quickReply);
  }
}

/** The conversation has moved on from what it offered. */
function withdrawProposal(): void {
  const { proposal } = useChatStore.getState();
  // A proposal that is being sent stays. Without one the status is undefined, and null merely
  // replaces null.
  if (proposal?.status !== 'sending') useChatStore.setState({ proposal: null });
}
