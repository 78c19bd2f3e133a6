/*
 * Mounts the parts of the assistant and ties the chat to the current user. The window exists only
 * while the chat is open; the spotlight, orb and walk-through card stay mounted and decide for
 * themselves what to show.
 */
import { useEffect } from 'react';
import { useChatUser } from '@/hooks/assistant/useChatUser';
import { startChat } from '@/services/assistant/startChat';
import { areAccountsOn } from '@/stores/account/accountStore';
import { useChatStore } from '@/stores/assistant/chatStore';
import { AssistantOrb } from './AssistantOrb';
import { AssistantSpotlight } from './AssistantSpotlight';
import { ChatWindow } from './ChatWindow';
import { WalkthroughCard } from './WalkthroughCard';

/** Runs the help assistant for whoever is signed in. */
export function AssistantHost() {
  const userId = useChatUser();
  const isOpen = useChatStore((chat) => chat.isOpen);

  useEffect(() => {
    // What `startChat` returns becomes the effect's cleanup, so React runs it before another
    // user's chat starts.
    if (areAccountsOn() && userId) return startChat(userId);
  }, [userId]);

  return (
    <>
      {isOpen && <ChatWindow userId={userId} />}
      <AssistantSpotlight />
      <AssistantOrb />
      <WalkthroughCard />
    </>
  );
}
