import { chatSessionSchema, surveyEligibleSchema } from '@cloud/assistant';
import { addNotice, endChat, loadSession, startOver, useChatStore } from '@/stores/assistant/chatStore';
import type { ChatEndReason } from '@/utils/assistant/chat';
import { askChat, tellChat } from './chatApi';
import { closeConversation, currentConversation } from './conversation';
import { followTranscript } from './followTranscript';
import { clearOfflineQueue } from './offlineQueue';

const SESSION_LIMIT_MS = 10_000;
const END_LIMIT_MS = 8000;

/** The service must know that a chat is over before it is asked for the next. */
let ending: Promise<unknown> = Promise.resolve();

/** Opens the chat of this user. It works without an answer of the service, too. */
export async function beginChat(userId: string): Promise<void> {
  const conversation = currentConversation();
  await ending;
  const answer = await askChat('/session', {
    method: 'GET',
    answer: chatSessionSchema,
    limitMs: SESSION_LIMIT_MS,
  });
  if (conversation.aborted) return;

  const session = answer?.session ?? { userId };
  loadSession(session);
  followTranscript(session, conversation, () => {
    restartChat(userId);
    addNotice('Your previous chat ended on another device.');
  });
}

/** Forgets the conversation, and begins the next. */
function restartChat(userId: string): void {
  closeConversation();
  startOver();
  void beginChat(userId);
}

/** What the operator asks for. The service hears of it unless it has ended the chat itself. */
export function startNewChat(userId: string): void {
  const { kind } = useChatStore.getState().lifecycle;
  if (kind !== 'loading' && kind !== 'ended') {
    ending = tellChat('/session/end', { reason: 'user' }, END_LIMIT_MS);
  }
  clearOfflineQueue(userId);
  restartChat(userId);
}

/** The service has ended the chat. Its transcript stays, and can maybe be rated. */
export function finishChat(reason: ChatEndReason): void {
  closeConversation();
  endChat(reason);

  const conversation = currentConversation();
  const call = askChat('/session/survey-eligible', { method: 'GET', answer: surveyEligibleSchema });
  void call.then((answer) => {
    if (answer && !conversation.aborted) useChatStore.setState({ surveyEligible: answer.eligible });
  });
}
