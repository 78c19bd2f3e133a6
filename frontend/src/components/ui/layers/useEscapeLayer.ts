import { useEffect, useEffectEvent } from 'react';
import { openEscapeLayer } from '@/utils/keyboard';

/**
 * Closes a layer on Escape when it is the innermost one. A floating layer takes the key before anything
 * else; a dialog waits, so that a control inside it can claim the key first.
 */
export function useEscapeLayer(
  active: boolean,
  onEscape: () => void,
  kind: 'floating' | 'dialog' = 'floating',
): void {
  const close = useEffectEvent(onEscape);

  useEffect(() => {
    if (active) return openEscapeLayer({ close: () => close(), capture: kind === 'floating' });
  }, [active, kind]);
}
