import type { ChatMessage } from './chat';

/** The transcript with what the service has of it, whose copy of a message wins. */
export function mergeMessages(local: readonly ChatMessage[], remote: readonly ChatMessage[]): ChatMessage[] {
  const copies = new Map(remote.map((message) => [message.id, message]));

  const merged = local.map((message) => {
    const copy = copies.get(message.id);
    copies.delete(message.id);
    return copy && message.deliveryStatus
      ? { ...copy, deliveryStatus: message.deliveryStatus }
      : (copy ?? message);
  });
  return [...merged, ...copies.values()].sort((a, b) =>
    a.timestamp === b.timestamp ? 0 : a.timestamp < b.timestamp ? -1 : 1,
  );
}
