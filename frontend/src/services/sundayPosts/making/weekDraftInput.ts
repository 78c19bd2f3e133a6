/*
 * Turns a service's record and the church's settings into what a draft starts from. One picture
 * style is worked out first, and the room for words in the feed and story sizes and the story test
 * for verses are all measured with it, so they agree with each other.
 */
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { zonedParts } from '@shared/utils/zonedTime';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import type { PastServiceDraft, WeekDraftInput } from '../writing/weekDraftTypes';
import { canBeRead, FEED_SIZE, type PictureStyle, STORY_SIZE, wordsCapacity } from './postDesigns';

interface DraftedService {
  record: ServiceRecord;
  past: PastServiceDraft | null;
  settings: SundayPostsSettings;
  churchName: string | null;
  hasLogo: boolean;
}

export function pictureStyleOf({
  settings,
  churchName,
  hasLogo,
}: Omit<DraftedService, 'record' | 'past'>): PictureStyle {
  const { options } = settings;
  // A name line needs both the option and a known name; with the option on and churchName null,
  // the style is measured without one.
  return { options, hasLogo, churchNameLine: options.more.churchNameLine && churchName !== null };
}

/** What the draft of a service's posts starts from. */
export function weekDraftInputOf(service: DraftedService): WeekDraftInput {
  const { record, past, settings, churchName } = service;
  const style = pictureStyleOf(service);

  return {
    record,
    past,
    options: settings.options,
    churchName,
    weekday: zonedParts(record.startedAt, settings.timeZone).weekday,
    capacity: wordsCapacity(style, FEED_SIZE),
    storyCapacity: wordsCapacity(style, STORY_SIZE),
    // Bound to the same style as the capacities above, so a verse is judged by the story picture
    // this church would get.
    fitsStory: (verse) => canBeRead(style, STORY_SIZE, verse, 'verse'),
    recentSongLines: [],
    wrapped: null,
  };
}
