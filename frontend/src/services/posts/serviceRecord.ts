import type { Operator } from '@/stores/live/operator';

export interface Showing {
  slideId: string;
  operator: Operator | null;
  /** The ids of the frames that were on the outputs before. */
  leaving: string[];
}

/** Hears of every slide that reached the screens. No record of a service is kept yet. */
export function recordSlideShown(_showing: Showing): void {}
