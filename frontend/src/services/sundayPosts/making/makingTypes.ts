import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';

/** What a run has brought so far. */
export interface MakingCounts {
  made: number;
  /** Sentences for the operator. */
  pictureProblems: string[];
  picturesNotSaved: number;
}

export interface MakePostsOutcome extends MakingCounts {
  outcome: MakeOutcome;
  serviceId?: string;
  /** The week has no day left for this service's posts. */
  noRoomInWeek?: true;
  /** How many posts a remake took away. */
  removed?: number;
}

export const noCounts = (): MakingCounts => ({ made: 0, pictureProblems: [], picturesNotSaved: 0 });
