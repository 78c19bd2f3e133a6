/*
 * Shows how a save is going as an icon and a few words inside a live region. The status picks an
 * entry from a table of looks, and an effect times how long the 'saved' entry stays. When that
 * time is up, or while the status is 'idle', the span is left empty but mounted, so screen readers
 * still hear the next change.
 */
import { Check, CircleAlert, LoaderCircle } from 'lucide-react';
import { useEffect, useState } from 'react';
import { cn } from '../cn';
import { Icon } from '../display/Icon';

const SAVED_SHOWN_MS = 2500;

const LOOK = {
  saving: { icon: LoaderCircle, text: 'Saving…' },
  saved: { icon: Check, text: 'Saved' },
  error: { icon: CircleAlert, text: 'Not saved' },
};

interface SaveStatusIndicatorProps {
  status: 'idle' | keyof typeof LOOK;
  /** In place of the usual words. */
  texts?: Partial<Record<keyof typeof LOOK, string>>;
  /** Otherwise the news of a save goes after a moment. */
  staysWhenSaved?: boolean;
  className?: string;
  'data-tour'?: string;
  'data-testid'?: string;
}

export function SaveStatusIndicator({
  status,
  texts,
  staysWhenSaved,
  className,
  ...rest
}: SaveStatusIndicatorProps) {
  const [isOldNews, setOldNews] = useState(false);

  useEffect(() => {
    // A new status starts afresh, so a second save is shown again after the first one has faded.
    // The cleanup below drops a timer still running from the status before.
    setOldNews(false);
    if (status !== 'saved' || staysWhenSaved) return;

    const timer = setTimeout(() => setOldNews(true), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [status, staysWhenSaved]);

  const look =
    status === 'idle' || isOldNews
      ? undefined
      : { icon: LOOK[status].icon, text: texts?.[status] ?? LOOK[status].text };

  return (
    <span
      {...rest}
      aria-live="polite"
      className={cn(
        'inline-flex items-center gap-1.5 text-caption',
        status === 'error' ? 'text-error' : 'text-tertiary',
        className,
      )}
    >
      {look && (
        <Icon icon={look.icon} size={13} className={cn(status === 'saving' && 'motion-safe:animate-spin')} />
      )}
      {look?.text}
    </span>
  );
}
