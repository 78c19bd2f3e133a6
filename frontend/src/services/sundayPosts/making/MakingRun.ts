import type { MakingProgress } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { PostingWeek } from '@/utils/sundayPosts/times/postingTimes';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import type { MakingDependencies, PastPicture } from './MakingDependencies';
import type { MakingCounts } from './makingTypes';
import type { PictureStyle } from './postDesigns';

/** One making of a service's posts. */
export interface MakingRun {
  deps: MakingDependencies;
  teamId: string;
  serviceId: string;
  style: PictureStyle;
  churchName: string | null;
  timeZone: string | null;
  /** Feed posts to make, the recap among them. */
  postCount: number;
  wantsRecap: boolean;
  week: PostingWeek;
  /** When each story goes out. */
  storyTimes: readonly string[];
  pastPictures: readonly PastPicture[];
  /** Of a remake: takes the old posts away. Answers the reason when it had to stop. */
  replace: (() => Promise<MakeOutcome | null>) | null;
  /** The posts that this run leaves alone. */
  keptIds: string[];
  /** The posts that an interrupted run has made. */
  madeBefore: readonly SundayPost[];
  counts: MakingCounts;
  report(progress: Omit<MakingProgress, 'kept'>): void;
}

/** Nothing more is written once another church is signed in. */
export function isChurchCurrent({ deps, teamId }: Pick<MakingRun, 'deps' | 'teamId'>): boolean {
  return deps.teamId() === teamId;
}
