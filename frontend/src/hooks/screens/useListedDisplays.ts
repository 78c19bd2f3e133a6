import { inArrangementOrder } from '@shared/screens/arrangement';
import { useEffect, useState } from 'react';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';

const EXIT_MS = 200;

/** The connected displays with the numbers they flash, and for a moment those that have just gone. */
export function useListedDisplays() {
  const displays = useDisplaysStore((state) => state.displays);
  const [recent, setRecent] = useState(displays);

  useEffect(() => {
    const timer = setTimeout(() => setRecent(displays), EXIT_MS);
    return () => clearTimeout(timer);
  }, [displays]);

  const leaving = recent.filter(({ id }) => !displays.some((display) => display.id === id));
  return inArrangementOrder([...displays, ...leaving], ({ isPrimary }) => isPrimary).map(
    (display, index) => ({
      display,
      number: index + 1,
      isExiting: leaving.includes(display),
    }),
  );
}
