import { useEffect } from 'react';
import { isShowUnderWay, onShowChange } from '@/services/live/show';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

/** Keeps news from distracting the operator during a show. */
export function useNoticeHoldBack(): void {
  useEffect(() => {
    const { setPresentationLive } = useNotificationStore.getState();
    setPresentationLive(isShowUnderWay());
    return onShowChange(setPresentationLive);
  }, []);
}
