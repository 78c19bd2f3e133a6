import type { WeekDraftDependencies } from './draftWeekPosts';
import { liveFinalCopyDeps, livePostContent } from './postContent';

/** For one draft: the service that is open may be another by the next. */
export function weekDraftDeps(): WeekDraftDependencies {
  const { aiAPI } = window;
  return {
    content: livePostContent(),
    finalCopy: liveFinalCopyDeps(),
    readServiceSpeech: aiAPI.readServiceSpeech,
    designSocialPosts: aiAPI.designSocialPosts,
    designSocialWrapped: aiAPI.designSocialWrapped,
  };
}
