/*
 * A top bar button that opens a list of recent messages. The messages live in the notification
 * store; only the open state is kept here. The list is drawn in the order the store gives, and
 * each entry picks its glyph and colour from its kind.
 */
import { Bell } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, Icon, Popover, STATUS_GLYPH } from '@/components/ui';
import { TopBarButton } from '@/components/workspace/TopBarButton';
import type { HistoryEntry } from '@/stores/notifications/notices';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

const TITLE = 'Recent messages';

export function NotificationHistoryButton() {
  // Gives the popover the button it belongs to. It goes to both, so the two have to keep sharing
  // this one ref.
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const history = useNotificationStore((state) => state.history);
  // Clearing leaves the popover open: the Clear button goes away and "No recent messages" takes
  // the place of the list. That line is a menu item too, so the menu isn't left without one.
  const clearHistory = useNotificationStore((state) => state.clearHistory);

  return (
    <>
      <TopBarButton
        ref={triggerRef}
        icon={Bell}
        label={TITLE}
        data-tour="topbar.notification-history"
        data-message-history
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />

      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        role="menu"
        ariaLabel={TITLE}
        align="end"
        minWidth={340}
      >
        <div className="flex h-10 items-center justify-between border-b pr-1.5 pl-3.5">
          <span className="eyebrow">{TITLE}</span>
          {history.length > 0 && (
            <Button role="menuitem" size="sm" variant="text" onClick={clearHistory}>
              Clear
            </Button>
          )}
        </div>
        <div className="max-h-90 divide-y overflow-y-auto">
          {history.map((item) => (
            <NotificationHistoryItem key={item.seq} item={item} />
          ))}
          {history.length === 0 && (
            <div
              role="menuitem"
              tabIndex={-1}
              className="py-7 text-center text-control text-tertiary -outline-offset-2"
            >
              No recent messages
            </div>
          )}
        </div>
      </Popover>
    </>
  );
}

/**
 * One entry of the menu. Both of its lines are cut off when too long, so the tooltip carries the
 * full message, with the description on a second line if there is one.
 */
function NotificationHistoryItem({ item: { kind, message, description } }: { item: HistoryEntry }) {
  // Only errors and warnings get a status colour. Any other kind, such as a success, leaves this
  // undefined and falls back to the info glyph in the accent colour.
  const status = kind === 'error' || kind === 'warning' ? kind : undefined;

  return (
    <div
      role="menuitem"
      tabIndex={-1}
      data-tooltip={[message, description].filter(Boolean).join('\n')}
      className="flex gap-2.5 px-3.5 py-2.5 -outline-offset-2"
    >
      <Icon
        icon={STATUS_GLYPH[status ?? 'info']}
        size="sm"
        status={status}
        className={status ? 'mt-px' : 'mt-px text-accent-text'}
      />
      <div className="min-w-0">
        <p className="truncate text-control">{message}</p>
        {description && <p className="truncate text-caption text-tertiary">{description}</p>}
      </div>
    </div>
  );
}
