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
  className?: string;
  'data-testid'?: string;
}

export function SaveStatusIndicator({ status, className, ...rest }: SaveStatusIndicatorProps) {
  const [isOldNews, setOldNews] = useState(false);

  useEffect(() => {
    setOldNews(false);
    if (status !== 'saved') return;

    const timer = setTimeout(() => setOldNews(true), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [status]);

  const look = status === 'idle' || isOldNews ? undefined : LOOK[status];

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
