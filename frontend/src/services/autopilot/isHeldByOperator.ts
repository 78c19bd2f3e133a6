import { useUnifiedStore } from '@/stores/unifiedStore';

const HOLD_MS = 5000;

/** For a moment after the operator has picked a slide, no voice takes it off the screens. */
export function isHeldByOperator(): boolean {
  const { picked } = useUnifiedStore.getState().live;
  return picked !== null && performance.now() - picked.at < HOLD_MS;
}
