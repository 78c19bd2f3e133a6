import { useEffect, useState } from 'react';
import { openUnasked } from '@/services/live/deferWhileLive';
import { useShowStore } from '@/stores/live/showStore';

/** For a dialog that opens by itself: whether it may show. It makes way for a show, and comes back after it. */
export function useOpensUnasked(isWanted: boolean): boolean {
  const isShowUnderWay = useShowStore((state) => state.isUnderWay);
  const isDue = isWanted && !isShowUnderWay;
  const [isOpen, setOpen] = useState(false);

  useEffect(() => {
    if (!isDue) return;

    const callOff = openUnasked(() => setOpen(true));
    return () => {
      callOff();
      setOpen(false);
    };
  }, [isDue]);

  return isDue && isOpen;
}
