/*
 * Shows the store's current nudge in a corner card and tells the store how it ended: by itself, by
 * the close button or by its call to action. Each of these only sets the dismissal, which starts
 * the exit; the store hears of it when the exit is over, and the card is inert until then, so that
 * it is answered once.
 */
import { Sparkles, TriangleAlert, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { cn, Icon, IconButton, LitButton } from '@/components/ui';
import type { Nudge, NudgeDismissal } from '@/stores/notifications/notices';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

const SHOWN_MS = 15_000;
const EXIT_MS = 250;

export function NudgeCard() {
  const nudge = useNotificationStore((state) => state.nudge);
  // Another id mounts a new card with its full time, even if the last one was on its way out.
  return nudge && <Bubble key={nudge.id} {...nudge} />;
}

function Bubble({ title, body, tone, ctaLabel, onAction }: Nudge) {
  const [dismissal, setDismissal] = useState<NudgeDismissal>();
  const isWarning = tone === 'warning';

  // One effect runs both waits. Left alone, a card turns to auto after 15,000 ms and is dropped
  // 250 ms later. A click at 14,000 ms clears the first timer and starts the second.
  useEffect(() => {
    const timer = dismissal
      ? setTimeout(() => useNotificationStore.getState().dismissNudge(dismissal), EXIT_MS)
      : setTimeout(() => setDismissal('auto'), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [dismissal]);

  return (
    <aside
      role={isWarning ? 'alert' : undefined}
      aria-live={isWarning ? 'assertive' : 'polite'}
      aria-label={title}
      inert={dismissal !== undefined}
      className={cn(
        'fixed right-6 bottom-20 max-w-80 min-w-60 rounded-[18px] rounded-bl-sm border border-default bg-raised p-4 shadow-popover',
        dismissal ? 'animate-sink-out' : 'animate-rise-in',
      )}
    >
      <div className="flex items-center gap-2">
        <Icon
          icon={isWarning ? TriangleAlert : Sparkles}
          size="sm"
          className={isWarning ? 'text-warning' : 'text-accent-text'}
        />
        <p className="flex-1 text-control font-semibold">{title}</p>
        <IconButton icon={X} size="xs" label="Dismiss suggestion" onClick={() => setDismissal('explicit')} />
      </div>
      <p className="mt-1.5 text-caption text-secondary">{body}</p>
      {ctaLabel && (
        <LitButton
          size="sm"
          className="mt-3"
          onClick={() => {
            onAction?.();
            setDismissal('cta');
          }}
        >
          {ctaLabel}
        </LitButton>
      )}
    </aside>
  );
}
