import { useEffect, useEffectEvent, useState } from 'react';
import { cn } from '@/components/ui';
import type { Toast } from '@/stores/notifications/notices';

const TICK_MS = 500;
const URGENT_MS = 30_000;

function formatCountdown(milliseconds: number): string {
  const seconds = Math.ceil(Math.max(0, milliseconds) / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

export function ToastCountdown({ endsAt, onExpire }: NonNullable<Toast['countdown']>) {
  const [leftMs, setLeftMs] = useState(() => endsAt - Date.now());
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
      Turns off in {formatCountdown(leftMs)}
    </p>
  );
}
