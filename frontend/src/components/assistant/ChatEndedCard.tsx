/*
 * Tells the operator why a chat is over and offers two ways on: a new chat, which the parent
 * starts, or the transcript by email. Whatever text the email service resolves to is shown as it
 * stands, so its wording is decided there and not here.
 */
import { useState } from 'react';
import { Button } from '@/components/ui';
import { emailTranscript } from '@/services/assistant/endedChat';
import type { ChatEndReason } from '@/utils/assistant/chat';

/**
 * Typed as a Record over the union, so a new end reason doesn't compile until it has a sentence
 * here.
 */
const REASONS: Record<ChatEndReason, string> = {
  escalated: 'Our support team has taken over. They will write to you by email.',
  inactivity: 'This chat ended because nothing was written for a while.',
  user: 'You ended this chat.',
  admin: 'Our support team has closed this chat.',
};

/** In place of the composer. */
export function ChatEndedCard({ reason, onNewChat }: { reason: ChatEndReason; onNewChat(): void }) {
  const [isSending, setSending] = useState(false);
  const [answer, setAnswer] = useState('');

  async function sendCopy(): Promise<void> {
    setSending(true);
    // An earlier answer stays on screen during a second request, until the new one replaces it.
    setAnswer(await emailTranscript());
    setSending(false);
  }

  return (
    <div className="flex flex-col gap-3 border-t p-3">
      <p className="text-control text-secondary">{REASONS[reason]}</p>
      <div className="flex gap-2">
        <Button size="sm" onClick={onNewChat}>
          New chat
        </Button>
        <Button size="sm" variant="secondary" loading={isSending} onClick={() => void sendCopy()}>
          Email me a copy
        </Button>
      </div>
      {answer && (
        <p role="status" className="text-control">
          {answer}
        </p>
      )}
    </div>
  );
}
