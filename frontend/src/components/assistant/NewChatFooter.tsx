/*
 * Starts a new chat in two steps, a quiet button first and then a question, so one stray click
 * can't end the conversation.
 */
import { useState } from 'react';
import { Button } from '@/components/ui';

/** Asks first: the conversation goes. */
export function NewChatFooter({ onNewChat }: { onNewChat(): void }) {
  const [isAsking, setAsking] = useState(false);

  if (!isAsking) {
    return (
      <Button size="sm" variant="text" className="mb-2 self-center" onClick={() => setAsking(true)}>
        Start a new chat
      </Button>
    );
  }
  return (
    <div className="flex items-center gap-2 px-3 pb-3">
      <p className="mr-auto text-control text-secondary">End this chat?</p>
      <Button size="sm" variant="ghost" onClick={() => setAsking(false)}>
        Keep it
      </Button>
      <Button
        size="sm"
        onClick={() => {
          // Folds the question away first, so it isn't still open if the footer stays for the next
          // chat.
          setAsking(false);
          onNewChat();
        }}
      >
        New chat
      </Button>
    </div>
  );
}
