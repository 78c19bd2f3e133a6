/*
 * Draws one toast and lets it close by time, by its cross or by one of its buttons. The card only
 * gathers reasons to wait, while useToastLifetime runs the clock and the exit and tells the store.
 * A toast with nothing but a message and at most one action is drawn as a pill, others as a box.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { Button, cn, IconButton, Spinner } from '@/components/ui';
import type { NoticeAction, Toast } from '@/stores/notifications/notices';
import { ToastCountdown } from './ToastCountdown';
import { useToastLifetime } from './useToastLifetime';

/**
 * There is no colour for loading, which is why that kind must take the spinner's branch before
 * this is read.
 */
const DOT_COLOR = {
  info: 'text-info',
  success: 'text-success',
  warning: 'text-warning',
  error: 'text-error',
};

export function ToastCard({ toast, paused }: { toast: Toast; paused: boolean }) {
  const { kind, message, description, countdown, action, actions = [] } = toast;
  const [hovered, setHovered] = useState(false);
  const [expanded, setExpanded] = useState(false);
  const [overflows, setOverflows] = useState(false);
  // Any one of the three stops the clock. When the last of them ends, the whole duration runs
  // again, not what was left of it.
  const { exiting, close } = useToastLifetime(toast, paused || hovered || expanded);
  const isPill = !description && !countdown && actions.length === 0;

  // The label is the key, so the labels within one toast must differ.
  const button = ({ label, onClick }: NoticeAction, primary = false) => (
    <Button
      key={label}
      size="sm"
      variant={primary ? 'primary' : 'secondary'}
      className={cn('self-center', isPill && 'rounded-full')}
      onClick={() => {
        // The action runs before the exit begins. If it shows the toast anew under the same id,
        // close still refers to the toast of this render, and the new one stays.
        onClick();
        close();
      }}
    >
      {label}
    </Button>
  );

  return (
    <div
      role={kind === 'warning' || kind === 'error' ? 'alert' : 'status'}
      inert={exiting}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      className={cn(
        'pointer-events-auto flex max-w-[min(380px,100vw-2rem)] gap-2.5 border border-default bg-raised pr-2 pl-4 shadow-popover',
        isPill ? 'min-h-10 items-center rounded-[20px] py-1.5' : 'items-start rounded-lg py-3',
        exiting ? 'animate-toast-out' : 'animate-toast-in',
      )}
    >
      <span className="grid h-4.5 shrink-0 place-items-center">
        {kind === 'loading' ? (
          <Spinner size="xs" label="" />
        ) : (
          <span
            className={cn(
              'size-2 rounded-full bg-current shadow-[0_0_8px] shadow-current/50',
              DOT_COLOR[kind],
            )}
          />
        )}
      </span>

      <div className="min-w-0 flex-1 pr-1 wrap-break-word">
        <p className="text-control font-medium">{message}</p>
        {description && (
          <p
            ref={(text) => {
              // This function is new at each render, so React calls it again and the text is
              // measured anew. It is measured only while folded: unfolded text fits its box, and
              // the button to fold it again would vanish. The spare pixel allows for rounding, so
              // 33 in a box of 32 does not count as too long.
              if (text && !expanded) setOverflows(text.scrollHeight > text.clientHeight + 1);
            }}
            className={cn('mt-0.5 text-caption text-secondary', !expanded && 'line-clamp-2')}
          >
            {description}
          </p>
        )}
        {description && overflows && (
          <button
            type="button"
            aria-pressed={expanded}
            onClick={() => setExpanded(!expanded)}
            className="text-caption font-medium text-accent-text"
          >
            {expanded ? 'Less' : 'More'}
          </button>
        )}
        {countdown && <ToastCountdown key={toast.nonce} {...countdown} />}
        {actions.length > 0 && (
          <div className="mt-2.5 flex flex-wrap gap-2">
            {actions.map((each, index) => button(each, index === 0))}
          </div>
        )}
      </div>

      {actions.length === 0 && action && button(action)}
      {kind !== 'loading' && (
        <IconButton
          icon={X}
          size="xs"
          label="Dismiss notification"
          title=""
          onClick={close}
          className="-my-0.5 rounded-full"
        />
      )}
    </div>
  );
}
