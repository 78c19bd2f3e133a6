import { useRef } from 'react';
import { notifyWarning } from '@/services/notifications/notify';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';

const WARNING_GAP_MS = 3000;

/** Lets an action run only while the computer is online, and says why when it is not. */
export function useOnlineGuard() {
  const isOnline = useOnlineStatusStore((state) => state.isOnline);
  const warnedAt = useRef(0);

  function guardOnlineAction(action: () => void, featureName = 'this feature'): void {
    if (isOnline) {
      action();
    } else if (Date.now() - warnedAt.current >= WARNING_GAP_MS) {
      warnedAt.current = Date.now();
      notifyWarning("You're offline", `Connect to the internet to use ${featureName}.`);
    }
  }

  return { isOnline, guardOnlineAction };
}
