import { useEffect, useEffectEvent } from 'react';
import { openEscapeLayer } from '@/utils/keyboard';

/** Closes a layer on Escape when it is the innermost one. While a dialog is open, a clicker's keys stay in it. */
export function useEscapeLayer(
  active: boolean,
  onEscape: () => void,
  kind: 'floating' | 'dialog' = 'floating',
): void {
  const close = useEffectEvent(onEscape);

  useEffect(() => {
    if (active) return openEscapeLayer({ close: () => close(), isDialog: kind === 'dialog' });
  }, [active, kind]);
}
