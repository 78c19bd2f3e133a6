import type { RemoteConfig } from '@cloud/remoteConfig';
import { notify } from '@/stores/notifications/notify';

const BANNER_ID = 'remote-announcement';
const DISMISSED_KEY = 'ks.announcement.dismissedId';

/** Shows what the publisher has to say to every church, until the operator closes it or it is withdrawn. */
export function showAnnouncement(announcement: RemoteConfig['announcement']): void {
  if (!announcement || localStorage.getItem(DISMISSED_KEY) === announcement.id) {
    notify.dismissBanner(BANNER_ID);
    return;
  }

  const { id, message, description } = announcement;
  notify.banner(BANNER_ID, message, {
    tone: 'info',
    description,
    onDismiss: () => localStorage.setItem(DISMISSED_KEY, id),
  });
}
