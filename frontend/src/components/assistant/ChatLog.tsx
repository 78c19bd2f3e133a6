/*
 * Renders the chat store as one scrolling log: greeting, messages, the reply in progress, then the
 * cards that want an answer or a rating. The store owns the conversation; only the rated chat and
 * the text picked for copying are kept here. Three effects keep the end in view, on opening, on
 * new content and when the log changes height. Cards for proposals and fix questions disappear
 * once the chat has ended, and the rating takes their place if the store allows it.
 */
import { Copy } from 'lucide-react';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { ContextMenu, useContextMenu } from '@/components/ui';
import { rateChat } from '@/services/assistant/endedChat';
import { useChatStore } from '@/stores/assistant/chatStore';
import { createRendererLogger } from '@/utils/logger';
import { ActionProposalCard } from './ActionProposalCard';
import { AssistantLinkChip } from './AssistantLinkChip';
import { ChatMessageRow } from './ChatMessageRow';
import { ChatQuickReplies } from './ChatQuickReplies';
import { ChatRatingCard } from './ChatRatingCard';
import { ChatTypingRow } from './ChatTypingRow';
import { FixQuestionCard } from './FixQuestionCard';

const OPENING_MS = 100;

const logger = createRendererLogger('ChatLog');

/** What is selected, if all of it is text of the chat. */
function selectedChatText(): string {
  // Only the two ends of the selection are looked at. The closest() chain gives undefined without
  // a node and null without a match, and the loose `!= null` turns both into false.
  const selection = getSelection();
  const isInChat = (node?: Node | null) => node?.parentElement?.closest('[data-chat-text]') != null;
  return isInChat(selection?.anchorNode) && isInChat(selection?.focusNode) ? String(selection) : '';
}

/**
 * A refused clipboard write ends in the log and is not thrown, so callers can ignore the promise.
 */
async function copy(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    logger.once('copy-selection-write', 'warn', 'Clipboard write unavailable');
  }
}

interface ChatLogProps {
  isGuest: boolean;
  onQuickReply(label: string, value: string): void;
}

/** The conversation, which grows upwards from its end. */
export function ChatLog({ isGuest, onQuickReply }: ChatLogProps) {
  const logRef = useRef<HTMLDivElement>(null);
  const endRef = useRef<HTMLDivElement>(null);
  const { lifecycle, messages, linkChips, proposal, fixQuestion, surveyEligible } = useChatStore();
  // Holds the lifecycle object of the chat that was rated, not a flag. Once the store puts another
  // object there, the comparison below fails and that chat counts as unrated, with nothing to
  // reset.
  const [ratedChat, setRatedChat] = useState<object | null>(null);
  const [selectedText, setSelectedText] = useState('');
  const { menuProps, onContextMenu } = useContextMenu();

  const reply = lifecycle.kind === 'streaming' ? lifecycle.reply : undefined;
  const isEnded = lifecycle.kind === 'ended';
  const isRated = ratedChat === lifecycle;
  // Compared by identity in the rows below. Without a message from the user it is undefined, so no
  // row matches.
  const lastOwn = messages.findLast(({ sender }) => sender === 'user');
  // Chips whose message isn't in the list. They stand at the end of the log, held back while a
  // reply is streaming, and move into the message's own row once a message with that id is there.
  const looseChips = linkChips.filter((chip) => !messages.some(({ id }) => id === chip.messageId));

  // Runs once after mounting and jumps without animation. The cleanup stops the timer if the log
  // closes within the 100 ms.
  useEffect(() => {
    const timer = setTimeout(() => endRef.current?.scrollIntoView(), OPENING_MS);
    return () => clearTimeout(timer);
  }, []);
  // Depends on the parts of the reply that change its look, not on the reply object, so a new
  // object with the same parts doesn't scroll again.
  useEffect(() => {
    endRef.current?.scrollIntoView({ behavior: 'smooth' });
  }, [messages, reply?.settled, reply?.typing, proposal, fixQuestion, surveyEligible]);

  // What opens below the log takes its room from it, and must not take the last words out of sight.
  useEffect(() => {
    const log = logRef.current;
    if (!log) return;

    let height = log.clientHeight;
    const observer = new ResizeObserver(() => {
      // Measured with the height from before the change. With a scrollHeight of 1000, a scrollTop
      // of 600 and an old height of 400 the rest is 0, so the reader was at the end; with a new
      // height of 300 it would be 100 and the last words would stay hidden. The margin of 1 allows
      // for fractions of a pixel.
      const wasAtEnd = log.scrollHeight - log.scrollTop - height < 1;
      height = log.clientHeight;
      if (wasAtEnd) endRef.current?.scrollIntoView();
    });
    observer.observe(log);
    return () => observer.disconnect();
  }, []);

  function openTextMenu(event: MouseEvent): void {
    const text = selectedChatText();
    if (!text.trim()) return;
    // Kept in state, so that Copy still has these words if the selection changes while the menu is
    // open.
    setSelectedText(text);
    onContextMenu(event);
  }

  return (
    <div
      ref={logRef}
      role="log"
      aria-label="Chat messages"
      aria-live="polite"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must reach what has scrolled away
      tabIndex={0}
      onContextMenu={openTextMenu}
      className="flex min-h-0 flex-1 flex-col overflow-y-auto p-4 before:mt-auto"
    >
      <div className="flex flex-col gap-3">
        {messages.length === 0 && (
          <div className="px-2 py-4 text-center">
            <p className="text-small font-semibold">Hi, I'm Wrenna</p>
            <p className="mt-1 text-control text-secondary">
              Ask me anything about Orvane. I can show you around, and help when something isn't working.
            </p>
          </div>
        )}
        {!isGuest && messages.length === 0 && <ChatQuickReplies onPick={onQuickReply} />}
        {messages.map((message) => (
          <ChatMessageRow
            key={message.id}
            message={message}
            isLastOwn={message === lastOwn}
            chips={linkChips.filter(({ messageId }) => messageId === message.id)}
          />
        ))}
        {looseChips.length > 0 && !reply && (
          <div className="flex flex-wrap gap-2">
            {looseChips.map((chip) => (
              <AssistantLinkChip key={chip.id} chip={chip} />
            ))}
          </div>
        )}
        {reply && (reply.typing || reply.settled.length > 0) && <ChatTypingRow {...reply} />}
        {proposal && !isEnded && <ActionProposalCard key={proposal.id} proposal={proposal} />}
        {fixQuestion && !isEnded && <FixQuestionCard question={fixQuestion} />}
        {isEnded && !isRated && surveyEligible && (
          <ChatRatingCard
            onRate={(rating) => {
              // Marked as rated before the call and without waiting for it, so the card gives way
              // to the thanks at once and can't be answered twice.
              setRatedChat(lifecycle);
              void rateChat(rating);
            }}
          />
        )}
        {isEnded && isRated && <p className="text-center text-control text-secondary">Thank you!</p>}
      </div>
      <div ref={endRef} />
      <ContextMenu
        {...menuProps}
        ariaLabel="Text menu"
        zClassName="z-(--z-notification)"
        items={[{ label: 'Copy', icon: Copy, onSelect: () => void copy(selectedText) }]}
      />
    </div>
  );
}
