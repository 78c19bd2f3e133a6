/*
 * Draws a run of messages from one sender in a column, the operator's own on the right and the
 * others on the left behind a letter badge. The children go below the last bubble, in the same
 * column.
 */
import type { ReactNode } from 'react';
import { cn } from '@/components/ui';
import type { ChatMessage } from '@/utils/assistant/chat';

/**
 * Looked up by sender, so a new kind of sender needs an entry here.
 */
const LOOK = {
  user: 'bg-accent text-on-color',
  bot: 'bg-surface-4',
  agent: 'border border-accent/30 bg-accent-soft',
};

interface ChatBubblesProps {
  /**
   * System messages have neither a side nor a look here, so the type keeps them out and the caller
   * has to draw them in another way.
   */
  sender: Exclude<ChatMessage['sender'], 'system'>;
  bubbles: readonly string[];
  /** Below them. */
  children?: ReactNode;
}

/** What one side said, with who it was. The text is only ever text. */
export function ChatBubbles({ sender, bubbles, children }: ChatBubblesProps) {
  const isOwn = sender === 'user';

  return (
    <div className={cn('flex items-end gap-2', isOwn && 'justify-end')}>
      {!isOwn && (
        <span
          aria-hidden
          className="grid size-6 shrink-0 place-items-center rounded-full bg-accent-soft text-caption font-semibold text-accent-text"
        >
          {sender === 'agent' ? 'S' : 'W'}
        </span>
      )}
      <div className={cn('flex max-w-[82%] min-w-0 flex-col gap-1', isOwn ? 'items-end' : 'items-start')}>
        {bubbles.map((text, index) => (
          <p
            key={index}
            dir="auto"
            data-chat-text
            className={cn(
              'max-w-full rounded-lg px-3 py-2 text-control wrap-anywhere whitespace-pre-wrap select-text',
              LOOK[sender],
            )}
          >
            {text}
          </p>
        ))}
        {children}
      </div>
    </div>
  );
}
