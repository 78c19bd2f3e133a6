import { useEffect } from 'react';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Keeps notices from distracting the operator while something is on the screens. */
export function useNoticeHoldBack(): void {
  useEffect(() => {
    const { setPresentationLive } = useNotificationStore.getState();
    return useUnifiedStore.subscribe(selectIsPresentingLive, setPresentationLive, { fireImmediately: true });
  }, []);
}
