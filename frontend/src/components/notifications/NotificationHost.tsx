/*
 * Gathers the kinds of notice in one element directly under the body, so that a single z-index
 * lifts them together and no component around the host can clip them. It passes nothing down: the
 * parts take no props from here.
 */
import { createPortal } from 'react-dom';
import { cn } from '@/components/ui';
import { FlashMessage } from './FlashMessage';
import { NotificationBanner } from './NotificationBanner';
import { NotificationConfirmDialog } from './NotificationConfirmDialog';
import { NudgeCard } from './NudgeCard';
import { ToastStack } from './ToastStack';

export function NotificationHost() {
  return createPortal(
    <div
      id="notification-root"
      className={cn(
        'window-no-drag relative z-(--z-notification)',
        // This card stays open with a notice of why its answer was not taken.
        '[body:has([data-recording-question])_&]:z-(--z-critical)',
      )}
    >
      <NotificationBanner />
      <ToastStack />
      <NotificationConfirmDialog />
      <FlashMessage />
      <NudgeCard />
    </div>,
    document.body,
  );
}
