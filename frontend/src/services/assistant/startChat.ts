import { startOver } from '@/stores/assistant/chatStore';
import { beginChat } from './chatSession';
import { followContext } from './context/contextSync';
import { closeConversation } from './conversation';
import { sendSavedMessages } from './sendSavedMessages';

/** Opens the assistant's chat for this user. The next one finds nothing of it. Answers its clean-up. */
export function startChat(userId: string): () => void {
  const end = new AbortController();
  followContext(end.signal);
  sendSavedMessages(userId, end.signal);
  void beginChat(userId);

  return () => {
    end.abort();
    closeConversation();
    startOver();
  };
}
