import { useAccountStore } from '@/stores/account/accountStore';

/** Who put a slide on air by hand. What the program presents by itself has no operator. */
export interface Operator {
  /** Null for a guest. */
  userId: string | null;
}

export function currentOperator(): Operator {
  return { userId: useAccountStore.getState().currentUser?.uid ?? null };
}
