import { create } from 'zustand';
import { persist } from 'zustand/middleware';

interface PhoneInbox {
  /** The ids that were dealt with, by church and seat. */
  handled: Readonly<Record<string, readonly string[]>>;
}

/** Remembers, beyond a restart, what was taken from a phone, so that it is added only once. */
function createPhoneInbox(name: string) {
  const useInbox = create<PhoneInbox>()(persist((): PhoneInbox => ({ handled: {} }), { name }));
  const handledOf = (scope: string) => useInbox.getState().handled[scope] ?? [];
  const keep = (scope: string, ids: readonly string[]) =>
    useInbox.setState(({ handled }) => ({ handled: { ...handled, [scope]: ids } }));

  return {
    isHandled: (scope: string, id: string) => handledOf(scope).includes(id),
    markHandled: (scope: string, id: string) => keep(scope, [...handledOf(scope), id]),
    /** What has left the cloud need not be remembered. */
    prune(scope: string, presentIds: readonly string[]): void {
      const handled = handledOf(scope);
      const kept = handled.filter((id) => presentIds.includes(id));
      if (kept.length < handled.length) keep(scope, kept);
    },
  };
}

export const scannedItemsInbox = createPhoneInbox('companion-inbox-v1');
export const sermonCapturesInbox = createPhoneInbox('capture-inbox-v1');

export const inboxScope = (teamId: string, seatId: string) => `${teamId}:${seatId}`;
