/*
 * Shows the store's current banner near the top of the window, or nothing when there is none. The
 * banner itself says which tone it has, whether it offers an action and whether it can be
 * dismissed; this component only draws it and passes presses on.
 */
import { X } from 'lucide-react';
import { Button, cn, Icon, IconButton, STATUS_GLYPH } from '@/components/ui';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

/**
 * Needs an entry for every tone a banner can have, since the tone is used directly as the key.
 */
const TONE = {
  warning: 'border-warning/40 from-warning/12 text-warning',
  info: 'border-focus/40 from-focus/12 text-accent-text',
};

export function NotificationBanner() {
  const banner = useNotificationStore((state) => state.banner);
  const dismissBanner = useNotificationStore((state) => state.dismissBanner);
  if (!banner) return null;

  // The id does two jobs. As the element's key it makes a new banner mount afresh and play its
  // entrance again, and it tells dismissBanner which one to close. The Dismiss button also marks
  // the call as coming from the user.
  const { id, tone, message, description, action, dismissible } = banner;

  return (
    <div
      key={id}
      role="alert"
      aria-live="polite"
      className={cn(
        'fixed inset-x-4 top-12 mx-auto flex max-w-180 animate-rise-in items-center gap-3 rounded-lg border bg-raised bg-linear-to-r py-3 pr-3 pl-4 shadow-popover',
        TONE[tone],
      )}
    >
      <Icon icon={STATUS_GLYPH[tone]} />
      <div className="min-w-0 flex-1">
        <p className="text-control font-semibold text-primary tabular-nums">{message}</p>
        {description && <p className="mt-0.5 text-caption text-secondary">{description}</p>}
      </div>
      {action && (
        <Button size="sm" variant="secondary" onClick={() => action.onClick()}>
          {action.label}
        </Button>
      )}
      {dismissible && (
        <IconButton icon={X} size="sm" label="Dismiss" onClick={() => dismissBanner(id, { user: true })} />
      )}
    </div>
  );
}
