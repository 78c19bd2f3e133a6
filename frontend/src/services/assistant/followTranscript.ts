/*
 * Follows two things in the cloud for as long as a conversation lasts: the messages of the chat
 * and the session document. Message documents are converted, merged into the chat store and
 * counted as unread where they are new. The session document serves only to notice that the chat
 * has ended elsewhere. Both subscriptions stop when the conversation's signal aborts.
 */
import type { CloudDocument } from '@/services/cloud/CloudDb';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { followDocument } from '@/services/cloud/followDocument';
import { createResilientSubscription } from '@/services/cloud/resilientSubscription';
import { addUnread, useChatStore } from '@/stores/assistant/chatStore';
import type { ChatMessage, ChatSession } from '@/utils/assistant/chat';
import { mergeMessages } from '@/utils/assistant/mergeMessages';
import { reportLabelledError } from '@/utils/errorReporting';

const SENDERS = ['user', 'agent', 'system'] as const;

function toMessage({ id, data }: CloudDocument): ChatMessage {
  // The document's fields are not checked beforehand: an unknown or missing sender becomes 'bot',
  // and text that is no string becomes empty.
  const { sender, text, timestamp } = data ?? {};
  return {
    id,
    sender: SENDERS.find((known) => known === sender) ?? 'bot',
    text: typeof text === 'string' ? text : '',
    timestamp: timestamp instanceof Date ? timestamp.toISOString() : String(timestamp),
  };
}

function takeIn(documents: readonly CloudDocument[]): void {
  const { lifecycle, messages } = useChatStore.getState();
  // It is still being shown bubble by bubble.
  const replyId = lifecycle.kind === 'streaming' ? lifecycle.reply.id : null;
  const remote = documents.map(toMessage).filter(({ id }) => id !== replyId);

  // This compares with the messages from before the merge; afterwards every remote message would
  // be known and none would count. The operator's own and system messages never do.
  const isNews = ({ id, sender }: ChatMessage) =>
    (sender === 'bot' || sender === 'agent') && !messages.some((known) => known.id === id);
  useChatStore.setState({ messages: mergeMessages(messages, remote) });
  addUnread(remote.filter(isNews).length);
}

/** Keeps the transcript in step with the service's, and notices when the chat is ended on another computer. */
export function followTranscript(
  { userId, startedAt }: ChatSession,
  conversation: AbortSignal,
  onEndedElsewhere: () => void,
): void {
  const path = `chat_sessions/${userId}`;
  const messages = createResilientSubscription({
    name: 'chat messages',
    async attach({ onPayload, onError }) {
      const db = await getCloudDb();
      // Starting at startedAt keeps messages of earlier chats out, as the path depends on the user
      // alone.
      return db.watchCollection(
        { path: `${path}/messages`, orderBy: 'timestamp', from: startedAt },
        {
          onPayload(documents) {
            onPayload();
            // A payload can still arrive after the conversation was closed, and would otherwise
            // land in the next chat.
            if (!conversation.aborted) takeIn(documents);
          },
          onError(error) {
            reportLabelledError('attachMessagesListener failed', error);
            onError(error);
          },
        },
      );
    },
  });

  let wasOpen = false;
  const session = followDocument({
    name: 'chat session',
    path,
    errorLabel: 'attachSessionDocListener failed',
    withCacheChanges: true,
    onDocument({ data, fromCache }) {
      // This computer's copy may be of an earlier chat.
      if (fromCache || !data || conversation.aborted) return;
      // An 'ended' seen first may belong to the chat before this one. Only the change from open to
      // ended, both read from the server, calls onEndedElsewhere.
      if (data.status !== 'ended') wasOpen = true;
      else if (wasOpen) onEndedElsewhere();
    },
  });

  conversation.addEventListener('abort', () => {
    messages.stop();
    session.stop();
  });
}
