import { createPortal } from 'react-dom';
import { FlashMessage } from './FlashMessage';
import { NotificationBanner } from './NotificationBanner';
import { NotificationConfirmDialog } from './NotificationConfirmDialog';
import { NudgeCard } from './NudgeCard';
import { ToastStack } from './ToastStack';

export function NotificationHost() {
  return createPortal(
    <div id="notification-root" className="window-no-drag relative z-(--z-notification)">
      <NotificationBanner />
      <ToastStack />
      <NotificationConfirmDialog />
      <FlashMessage />
      <NudgeCard />
    </div>,
    document.body,
  );
}
