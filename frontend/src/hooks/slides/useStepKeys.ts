import { useEffect, useEffectEvent } from 'react';
import { isEditableTarget } from '@/utils/keyboard';

const LAYER_ABOVE = '[data-floating-panel], [role="alertdialog"]';

/** The left and right arrows, wherever the focus is, unless a text, a control or a layer above wants them. */
export function useStepKeys(isActive: boolean, step: (by: number) => void): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
    const isTaken =
      event.defaultPrevented || isEditableTarget(event.target) || document.querySelector(LAYER_ABOVE);
    if (by && !hasModifier && !isTaken) step(by);
  });

  useEffect(() => {
    if (!isActive) return;

    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [isActive]);
}
