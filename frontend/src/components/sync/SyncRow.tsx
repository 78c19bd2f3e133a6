/*
 * Lays out one line of the sync popover: an icon, a title, an optional detail and at most one
 * action. The row keeps no state; the caller passes the busy flag and the handler. It renders a
 * list item, so it belongs inside a list.
 */
import type { ReactNode } from 'react';
import { Button, Icon, IconButton, type IconSource } from '@/components/ui';

export interface SyncRowAction {
  label: string;
  /** Stands in for the label, which is then only its name. */
  icon?: IconSource;
  /**
   * Without it a busy button keeps its normal label and is only disabled.
   */
  busyLabel?: string;
  /**
   * Read only for an action without an icon; the icon button neither changes nor locks.
   */
  isBusy?: boolean;
  /**
   * Handed to the button as it is, so it is called without the action as its "this" and should not
   * rely on it.
   */
  run(): void;
  'data-tour'?: string;
}

interface SyncRowProps {
  icon: IconSource;
  title: ReactNode;
  /**
   * Ends up inside a paragraph, so it may hold text and inline elements such as spans, but no
   * block elements such as div.
   */
  detail?: ReactNode;
  /** Someone has to act, or something has failed. */
  isWarning?: boolean;
  action?: SyncRowAction;
  'data-tour'?: string;
}

export function SyncRow({ icon, title, detail, isWarning, action, 'data-tour': anchor }: SyncRowProps) {
  return (
    <li data-tour={anchor} className="flex items-center gap-2.5 px-3.5 py-2.5">
      <Icon icon={icon} size="sm" {...(isWarning ? { status: 'warning' } : { color: 'tertiary' })} />
      <div className="min-w-0 flex-1">
        <p className="truncate text-control">{title}</p>
        {detail && <p className="text-caption text-tertiary">{detail}</p>}
      </div>
      {action?.icon && (
        <IconButton
          size="sm"
          icon={action.icon}
          label={action.label}
          data-tour={action['data-tour']}
          onClick={action.run}
        />
      )}
      {action && !action.icon && (
        <Button
          size="sm"
          variant="secondary"
          data-tour={action['data-tour']}
          disabled={action.isBusy}
          onClick={action.run}
        >
          {action.isBusy ? (action.busyLabel ?? action.label) : action.label}
        </Button>
      )}
    </li>
  );
}
