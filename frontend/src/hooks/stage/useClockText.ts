import { useEffect, useMemo, useState } from 'react';
import { formatConfidenceClock } from '@/utils/stage/confidenceClock';
import type { ClockConfig } from '@/utils/stage/confidenceNode';

/** The time of day, changing on the whole second or minute. */
export function useClockText(config: ClockConfig): string {
  const [now, setNow] = useState(() => new Date());
  const stepMs = config.showSeconds ? 1000 : 60_000;

  useEffect(() => {
    const timer = setTimeout(() => setNow(new Date()), stepMs - (now.getTime() % stepMs));
    return () => clearTimeout(timer);
  }, [now, stepMs]);

  // A slide change draws it again, and a time takes long to word.
  return useMemo(() => formatConfidenceClock(now, config), [now, config]);
}
