/*
 * Shows the time left until a fixed moment and calls back once when it is reached. The rest is
 * worked out from the clock at each tick, so a late tick does not move the end.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { cn } from '@/components/ui';
import type { Toast } from '@/stores/notifications/notices';
import { formatPlaybackTime } from '@/utils/live/playbackTime';

const TICK_MS = 500;
const URGENT_MS = 30_000;

export function ToastCountdown({ endsAt, onExpire }: NonNullable<Toast['countdown']>) {
  const [leftMs, setLeftMs] = useState(() => endsAt - Date.now());
  // A new callback from the parent is used without starting the interval again.
  const expire = useEffectEvent(() => onExpire?.());

  useEffect(() => {
    const timer = setInterval(tick, TICK_MS);

    function tick() {
      const left = endsAt - Date.now();
      setLeftMs(left);
      if (left > 0) return;

      clearInterval(timer);
      expire();
    }

    // The first tick comes at once, so a moment already past expires without waiting 500 ms.
    tick();
    return () => clearInterval(timer);
  }, [endsAt]);

  return (
    <p
      className={cn(
        'mt-1 text-caption font-medium tabular-nums',
        leftMs <= URGENT_MS ? 'text-error' : 'text-secondary',
      )}
    >
      Turns off in {formatPlaybackTime(Math.ceil(leftMs / 1000))}
    </p>
  );
}
