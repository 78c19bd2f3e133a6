import { useChatStore } from '@/stores/assistant/chatStore';

/** Shows while there are replies that the operator has not seen. */
export function UnreadDot() {
  const unreadCount = useChatStore((chat) => chat.unreadCount);
  if (unreadCount === 0) return null;

  return (
    <>
      <span className="sr-only"> ({unreadCount} unread)</span>
      <span aria-hidden data-testid="help-unread-dot" className="ml-1.5 size-2 rounded-full bg-error" />
    </>
  );
}
