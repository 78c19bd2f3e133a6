import { useEffect, useState } from 'react';
import type { Toast } from '@/stores/notifications/notices';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

const EXIT_MS = 200;

/** Times a toast out and plays its exit. Each new showing under the same id starts afresh. */
export function useToastLifetime(toast: Toast, paused: boolean) {
  const [exit, setExit] = useState<{ toast: Toast; by: 'dismissToast' | 'expireToast' }>();
  // An exit belongs to one showing: a "Try again" that fails shows its toast anew, and that one must stay.
  const exitBy = exit?.toast === toast ? exit.by : undefined;

  useEffect(() => {
    if (toast.duration <= 0 || paused || exitBy) return;

    const timer = setTimeout(() => setExit({ toast, by: 'expireToast' }), toast.duration);
    return () => clearTimeout(timer);
  }, [toast, paused, exitBy]);

  useEffect(() => {
    if (!exitBy) return;

    const timer = setTimeout(() => {
      const store = useNotificationStore.getState();
      if (store.toasts.includes(toast)) store[exitBy](toast.id);
    }, EXIT_MS);
    return () => clearTimeout(timer);
  }, [toast, exitBy]);

  return { exiting: exitBy !== undefined, close: () => setExit({ toast, by: 'dismissToast' }) };
}
