import { useUnifiedStore } from '@/stores/unifiedStore';

const HOLD_MS = 5000;

/**
 * For a moment after the operator has picked a slide, no voice takes it off the screens. Only what the operator has asked
 * for since then may, at the time `askedAt`.
 */
export function isHeldByOperator(askedAt = Number.NEGATIVE_INFINITY): boolean {
  const { picked } = useUnifiedStore.getState().live;
  return picked !== null && picked.at > askedAt && performance.now() - picked.at < HOLD_MS;
}
