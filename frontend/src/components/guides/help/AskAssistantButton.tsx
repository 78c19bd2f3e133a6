/*
 * Offers the chat from within Help, with a label that tells whether the chat is already open and a
 * dot for unread messages.
 */
import { MessageCircleQuestionMark } from 'lucide-react';
import { Button } from '@/components/ui';
import { openChat, useChatStore } from '@/stores/assistant/chatStore';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { UnreadDot } from './UnreadDot';

/** Goes from Help to the chat. */
export function AskAssistantButton({ onClose }: { onClose(): void }) {
  const isChatOpen = useChatStore((chat) => chat.isOpen);

  // Help is closed before the chat opens, so the one takes the place of the other.
  function openFromHelp(): void {
    emitTelemetry({ kind: 'support.chat_expanded', v: 1, props: {} });
    onClose();
    openChat();
  }

  return (
    <Button
      fullWidth
      size="sm"
      icon={MessageCircleQuestionMark}
      data-tour="helpdrawer.talk-to-wrenna"
      onClick={openFromHelp}
    >
      {isChatOpen ? 'Back to Wrenna' : 'Ask Wrenna'}
      <UnreadDot />
    </Button>
  );
}
