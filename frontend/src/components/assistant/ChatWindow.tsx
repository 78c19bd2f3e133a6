/*
 * Frames the chat: header, log, notices, and below them the input that fits the moment. Guests get
 * a sign-in prompt, an ended chat with messages gets its closing card, and otherwise there is the
 * composer. Typed messages and quick replies both pass through one send function, which lets
 * nothing out while another message is under way. The window also tracks whether keyboard focus is
 * inside it, because only then does Escape close it.
 */
import { MessageCircleQuestionMark, X } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { Button, cn, Heading, Icon, IconButton, InlineNotice, Layer, useEscapeLayer } from '@/components/ui';
import { signInFromWorkspace } from '@/services/account/signIn/browserSignInSession';
import { startNewChat } from '@/services/assistant/chatSession';
import { passHumanCheck, sendChatMessage } from '@/services/assistant/sendChatMessage';
import { closeChat, useChatStore } from '@/stores/assistant/chatStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { ChatComposer } from './ChatComposer';
import { ChatEndedCard } from './ChatEndedCard';
import { ChatLog } from './ChatLog';
import { HumanCheck } from './HumanCheck';
import { NewChatFooter } from './NewChatFooter';

/** The chat with the assistant. The workspace beside it stays as usable as ever. */
export function ChatWindow({ userId }: { userId: string | null }) {
  const titleId = useId();
  const chatRef = useRef<HTMLElement>(null);
  // Set by focus that is visible, cleared when focus moves outside, and corrected by the observer
  // below when a focused element is removed.
  const [hasFocus, setHasFocus] = useState(false);
  const [isSending, setSending] = useState(false);
  const lifecycle = useChatStore((chat) => chat.lifecycle);
  const hasMessages = useChatStore(({ messages }) => messages.length > 0);
  // A token ends the need at once, even while the store's own flag is still set.
  const needsHumanCheck = useChatStore((chat) => chat.needsHumanCheck && !chat.humanCheckToken);
  const isOnline = useOnlineStatusStore((status) => status.isOnline);
  const isEnded = lifecycle.kind === 'ended';
  // The local flag spans the call made from this window, and the lifecycle adds what the store
  // reports by itself. Either one is enough to hold back the next message.
  const isBusy = isSending || lifecycle.kind === 'sending' || lifecycle.kind === 'streaming';
  // Anywhere else the keys belong to the workspace, and to a running show.
  useEscapeLayer(hasFocus, closeChat);

  // An answer that was given goes, and takes the focus along without a word.
  useEffect(() => {
    const chat = chatRef.current;
    if (!chat || !hasFocus) return;

    // Removing the focused button changes the document's active element without a blur that could
    // be relied on, so each change to the content asks again where the focus is. It watches only
    // while the window has focus, since there is nothing to lose otherwise.
    const observer = new MutationObserver(() => setHasFocus(chat.contains(document.activeElement)));
    observer.observe(chat, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, [hasFocus]);

  async function send(text: string, quickReply?: string) {
    // The quick reply buttons are not disabled during a send, so this guard is what stops a second
    // click on them. It also narrows userId to a string for the call.
    if (!userId || isBusy) return;
    setSending(true);
    await sendChatMessage(userId, text, quickReply);
    setSending(false);
  }

  // The order of the cases matters: the sign-in check comes first, so everything after it can
  // count on a userId.
  function renderInput() {
    if (!userId) {
      return (
        <div data-tour="helpdrawer.input" className="flex items-center justify-between gap-3 border-t p-3">
          <p className="text-control text-secondary">Sign in to chat with Wrenna</p>
          <Button size="sm" onClick={signInFromWorkspace}>
            Sign in
          </Button>
        </div>
      );
    }
    // A chat that ended without any messages falls through to the composer, as there is nothing to
    // close or to send a copy of. Because isEnded is a constant test of the lifecycle's kind,
    // TypeScript knows here that a reason exists.
    if (isEnded && hasMessages) {
      return <ChatEndedCard reason={lifecycle.reason} onNewChat={() => startNewChat(userId)} />;
    }
    return <ChatComposer isBusy={isBusy} onSend={send} />;
  }

  return (
    <Layer
      data-corner-prompt
      data-help-chat
      data-guide-popover
      // A click on a button or on what was said is no wish to type here.
      onFocus={({ target }) => setHasFocus(target.matches(':focus-visible'))}
      onBlur={(event) => setHasFocus(event.currentTarget.contains(event.relatedTarget))}
      className={cn(
        'window-no-drag fixed right-4 bottom-4 z-(--z-notification)',
        // In a low window it would lie over the question of what a new screen is for.
        '[body:has([data-screen-question])_&]:right-96',
      )}
    >
      <section
        ref={chatRef}
        role="dialog"
        aria-labelledby={titleId}
        className="flex h-[min(560px,calc(100vh-80px))] w-90 animate-rise-in flex-col overflow-hidden rounded-lg border border-default bg-raised text-primary shadow-modal"
      >
        <header className="flex items-center gap-2 border-b py-2 pr-2 pl-4">
          <Icon icon={MessageCircleQuestionMark} size={16} className="text-accent-text" />
          <Heading id={titleId} level={4} as="h2" className="mr-auto">
            Wrenna
          </Heading>
          <IconButton icon={X} size="sm" label="Close chat" onClick={closeChat} />
        </header>

        <ChatLog isGuest={!userId} onQuickReply={send} />

        {!isOnline && (
          <InlineNotice role="alert" tone="warning" className="mx-3 mb-2">
            You're offline. Messages are saved and sent when you reconnect, up to a day later.
          </InlineNotice>
        )}
        {userId && needsHumanCheck && !isBusy && (
          <HumanCheck onPassed={(token) => void passHumanCheck(userId, token)} />
        )}
        {renderInput()}
        {userId && !isEnded && hasMessages && <NewChatFooter onNewChat={() => startNewChat(userId)} />}
      </section>
    </Layer>
  );
}
