/*
 * Shows one message of the log, in one of two forms. System messages are centred notes without a
 * time, while the others become bubbles with the time, the delivery state and their link chips
 * underneath. The bot's text is converted for display and split into several bubbles; the user's
 * stays whole, as it was typed.
 */
import type { ChatMessage, LinkChip } from '@/utils/assistant/chat';
import { displayText } from '@/utils/assistant/displayText';
import { splitIntoBubbles } from '@/utils/assistant/splitIntoBubbles';
import { AssistantLinkChip } from './AssistantLinkChip';
import { ChatBubbles } from './ChatBubbles';

const DELIVERY = { sending: ' · Sending...', delivered: ' · Delivered ✓' };

interface ChatMessageRowProps {
  message: ChatMessage;
  /** Only the operator's last message tells whether it has arrived. */
  isLastOwn: boolean;
  chips: readonly LinkChip[];
}

export function ChatMessageRow({ message, isLastOwn, chips }: ChatMessageRowProps) {
  const { sender, text, timestamp, deliveryStatus } = message;
  if (sender === 'system') {
    return (
      <p className="mx-auto max-w-[90%] rounded-lg bg-surface-2 px-3 py-1 text-center text-caption whitespace-pre-line text-secondary italic">
        {text}
      </p>
    );
  }

  const date = new Date(timestamp);
  // An invalid date has NaN as its time and would print as "Invalid Date", so such a message goes
  // without a time.
  const time = Number.isNaN(date.getTime())
    ? ''
    : date.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });

  return (
    <article aria-label={`${sender === 'user' ? 'You' : 'Wrenna'} said at ${time}`}>
      <ChatBubbles sender={sender} bubbles={sender === 'bot' ? splitIntoBubbles(displayText(text)) : [text]}>
        <span className="text-caption text-tertiary">
          {time}
          {isLastOwn && deliveryStatus && DELIVERY[deliveryStatus]}
        </span>
        {chips.map((chip) => (
          <AssistantLinkChip key={chip.id} chip={chip} />
        ))}
      </ChatBubbles>
    </article>
  );
}
