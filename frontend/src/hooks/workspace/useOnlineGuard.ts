import { useRef } from 'react';
import { notifyWarning } from '@/stores/notifications/notify';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';

const WARNING_GAP_MS = 3000;

/** For a control whose action needs the internet: offline, it says so instead of failing. */
export function useOnlineGuard() {
  const isOnline = useOnlineStatusStore((status) => status.isOnline);
  const warnedAt = useRef(Number.NEGATIVE_INFINITY);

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
